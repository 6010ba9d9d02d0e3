/*
 * Draws one complaint with its reason, its material and either the decision already made or the
 * means to make one. It keeps no state: the note and the flags come from the parent, and a choice
 * goes back through `onDecide` only after the alert confirms it. Tables turn the codes of a report
 * into Russian wording, with a fallback for codes they don't hold.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { TextField } from '@/components/ui/TextField';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import type { ModerationAction, ModerationReport } from '@/lib/safety/chatSafety';
import { REPORT_REASONS } from '@/lib/safety/reportReasons';

/**
 * `title` serves the button and the question in the alert, `made` the outcome of a resolved
 * complaint. Buttons follow this order.
 */
const DECISIONS: readonly { action: ModerationAction; title: string; made: string }[] = [
  { action: 'dismiss', title: 'Отклонить жалобу', made: 'Жалоба отклонена' },
  { action: 'remove_content', title: 'Скрыть материал', made: 'Материал скрыт' },
  {
    action: 'suspend_user',
    title: 'Ограничить отправку пользователю',
    made: 'Отправка ограничена',
  },
];

/**
 * A target type that isn't listed is labelled a private message, so a further kind needs an entry
 * here.
 */
const KINDS: Readonly<Record<string, string>> = {
  profile: 'Профиль',
  comment: 'Комментарий',
  event_message: 'Чат события',
};

/**
 * Written in the time zone of the device: 09:07 UTC reads as 12:07 on a phone set to Moscow.
 */
function momentText(instant: string): string {
  return new Date(instant).toLocaleString('ru-RU', { dateStyle: 'short', timeStyle: 'short' });
}

/**
 * The flag outranks the snapshot. An empty snapshot gets its own wording, so the box is never
 * blank.
 */
function materialOf({ evidence_missing: isMissing, snapshot }: ModerationReport): string {
  if (isMissing) return 'Содержимое недоступно; решение по имеющимся сведениям.';
  return snapshot || 'Текст отсутствует';
}

interface ReportCardProps {
  report: ModerationReport;
  note: string;
  onNote: (note: string) => void;
  /** A decision is on its way, for whichever complaint. */
  acting: boolean;
  /**
   * Whether the trimmed note is long enough, worked out by the parent; until then the decision
   * buttons stay disabled.
   */
  decidable: boolean;
  onDecide: (action: ModerationAction) => void;
}

/** One complaint: what it is about, and what becomes of it. */
export function ReportCard({ report, note, onNote, acting, decidable, onDecide }: ReportCardProps) {
  const reason = REPORT_REASONS.find(({ value }) => value === report.reason)?.label;
  // An open complaint gets a value here too, but `made` is read only once the status is resolved.
  const made = DECISIONS.find(({ action }) => action === report.action) ?? DECISIONS.at(-1)!;

  // A press on a decision only asks. Cancelling has no handler, so the note and the complaint stay
  // as they were.
  const confirm = ({ action, title }: (typeof DECISIONS)[number]) =>
    showAlert(`${title}?`, 'Решение и основание будут сохранены в журнале модерации.', [
      { text: 'Отмена', style: 'cancel' },
      {
        text: 'Подтвердить',
        style: action === 'dismiss' ? 'default' : 'destructive',
        onPress: () => onDecide(action),
      },
    ]);

  // Hiding the material isn't offered for a profile, which leaves two of the three decisions
  // there.
  return (
    <Card>
      <View style={sheet.head}>
        <Text accessibilityRole="header" style={TYPE.title}>
          {reason ?? 'Нарушение'}
        </Text>
        <Text selectable style={TYPE.caption}>
          Обращение {report.id} · {momentText(report.created_at)}
        </Text>
      </View>
      <View style={sheet.material}>
        <Text style={TYPE.caption}>{KINDS[report.target_type] ?? 'Личное сообщение'}</Text>
        <Text selectable style={TYPE.body}>
          {materialOf(report)}
        </Text>
      </View>
      {report.details ? <Text style={TYPE.body}>Пояснение: {report.details}</Text> : null}
      {report.status === 'resolved' ? (
        <Text style={TYPE.strong}>
          Решение: {made.made}. {report.moderator_note}
        </Text>
      ) : (
        <>
          <TextField
            label="Основание решения"
            labelHidden
            accessibilityLabel={`Основание решения по жалобе ${report.id}`}
            placeholder="Основание решения"
            value={note}
            onChangeText={onNote}
            editable={!acting}
            multiline
            maxLength={2000}
          />
          {DECISIONS.filter(
            ({ action }) => action !== 'remove_content' || report.target_type !== 'profile',
          ).map((decision) => (
            <Button
              key={decision.action}
              title={decision.title}
              kind={decision.action === 'dismiss' ? 'secondary' : 'danger'}
              disabled={acting || !decidable}
              onPress={() => confirm(decision)}
            />
          ))}
        </>
      )}
    </Card>
  );
}

const sheet = StyleSheet.create({
  head: { gap: SPACE.xs },
  material: {
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.background,
  },
});
