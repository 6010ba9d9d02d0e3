/*
 * Takes a complaint about one piece of content and hands back a reference number. The outer
 * component decides whether a form exists at all, which takes a target and the owner still being
 * signed in; the inner one holds the chosen reason, the details and the outcome. A successful send
 * replaces the form with a receipt, while a failed one leaves everything filled in for another
 * try.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Sheet } from '@/components/ui/Sheet';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { ACCENT_TINT, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { reportContent, type ReportedKind } from '@/lib/safety/chatSafety';
import { REPORT_REASONS } from '@/lib/safety/reportReasons';

/** What a complaint is about. */
export interface ReportTarget {
  /**
   * Type and id together name the material. Both go out with the complaint and both are in the
   * form's key, so equal ids of two kinds still count as different targets.
   */
  type: ReportedKind;
  id: string;
  /** Stands under the title. */
  label: string;
}

interface ReportSheetProps {
  /** The account that complains. */
  owner: string;
  /** None while nobody complains. */
  target: ReportTarget | null;
  /**
   * Closing is up to the caller: the sheet goes once `target` becomes null.
   */
  onClose: () => void;
}

/** A complaint to the moderators. Each opening begins with an empty form. */
export function ReportSheet({ owner, target, onClose }: ReportSheetProps) {
  // Compared on each render, so a change of account takes the form away even while `target` is
  // still set.
  const isCurrent = useSocialAuthIdentity() === owner;
  // The key remounts the form when the target changes without a close in between. Without it,
  // details typed about one message would go out with the next.
  return (
    <OverlayPresence>
      {target && isCurrent ? (
        <Report key={`${owner} ${target.type} ${target.id}`} target={target} onClose={onClose} />
      ) : null}
    </OverlayPresence>
  );
}

function Report({ target, onClose }: { target: ReportTarget; onClose: () => void }) {
  // The first reason is chosen from the start, so a complaint can't leave without one. This needs
  // `REPORT_REASONS` to have at least one entry.
  const [reason, setReason] = useState<string>(REPORT_REASONS[0].value);
  const [details, setDetails] = useState('');
  const [error, setError] = useState('');
  // Null until the complaint is registered; any other value switches the sheet to the receipt.
  const [reference, setReference] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();

  const send = () =>
    run(async () => {
      setError('');
      try {
        // The receipt waits for the reference to arrive. Details are trimmed in what is sent, not
        // in the field.
        setReference(await reportContent(target.type, target.id, reason, details.trim()));
      } catch {
        // Speaks of receipt that wasn't confirmed, since a complaint may have been stored although
        // its reply was lost.
        setError(
          'Не удалось подтвердить получение жалобы. Пояснение сохранено в этой форме; повторите отправку.',
        );
      }
    });

  // The receipt has no send button, so the same form can't file the complaint a second time.
  if (reference !== null) {
    return (
      <Sheet
        title="Сообщить о нарушении"
        onClose={onClose}
        footer={<Button title="Готово" onPress={onClose} style={sheet.button} />}
      >
        <Text style={TYPE.caption}>{target.label}</Text>
        <Text accessibilityRole="alert" style={TYPE.body}>
          Жалоба зарегистрирована. Номер обращения:
        </Text>
        <Text selectable style={TYPE.section}>
          {reference}
        </Text>
        <Text style={sheet.note}>
          При непосредственной угрозе жизни обратитесь в экстренные службы по номеру 112.
        </Text>
      </Sheet>
    );
  }
  // While sending, the reasons and the details are locked, but cancelling stays possible. It
  // closes the sheet and doesn't call back a request already on its way.
  return (
    <Sheet
      title="Сообщить о нарушении"
      onClose={onClose}
      avoidKeyboard
      footer={
        <>
          <Button title="Отмена" kind="secondary" onPress={onClose} style={sheet.button} />
          <Button
            title={busy ? 'Отправляем…' : 'Отправить жалобу'}
            busy={busy}
            onPress={() => void send()}
            style={sheet.button}
          />
        </>
      }
    >
      <Text style={TYPE.caption}>{target.label}</Text>
      <Text style={sheet.note}>
        Выбранный материал и пояснение будут доступны модератору. Автор материала не увидит вашу
        жалобу.
      </Text>
      <View accessibilityRole="radiogroup" style={sheet.reasons}>
        {REPORT_REASONS.map(({ value, label }) => (
          <Reason
            key={value}
            label={label}
            selected={value === reason}
            disabled={busy}
            onPress={() => setReason(value)}
          />
        ))}
      </View>
      <TextField
        label="Пояснение к жалобе"
        value={details}
        onChangeText={setDetails}
        editable={!busy}
        multiline
        maxLength={2000}
        placeholder="Что произошло? Не добавляйте лишние личные данные."
      />
      <ErrorText text={error} />
    </Sheet>
  );
}

interface ReasonProps {
  label: string;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The label is given separately so that a screen reader says the reason without the drawn ● or ○;
 * the choice itself reaches it through the checked state.
 */
function Reason({ label, selected, disabled, onPress }: ReasonProps) {
  return (
    <Tap
      accessibilityRole="radio"
      accessibilityLabel={label}
      accessibilityState={{ checked: selected }}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.reason, selected && sheet.selected]}
    >
      <Text style={selected ? TYPE.strong : TYPE.body}>
        {selected ? '● ' : '○ '}
        {label}
      </Text>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  note: { ...TYPE.body, color: COLORS.textSecondary },
  reasons: { gap: SPACE.s },
  reason: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  selected: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  button: { flexGrow: 1 },
});
