import { useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { IconButton } from '@/components/ui/IconButton';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { COLORS } from '@/lib/config/palette';
import { saveTransport, type TransportAnswer, type TransportRow } from '@/lib/events/eventCompany';
import { passengerSeats } from '@/lib/events/transportTexts';

interface TransportFormProps {
  eventId: string;
  userId: string;
  /** What the rider has said before. */
  value: TransportRow | undefined;
  onSaved: () => void;
  /** Given where the form can be closed without saving. */
  onCancel?: () => void;
}

const NOTHING: TransportAnswer = { mode: 'skip', bike_spaces: 0, passenger_spaces: 0, note: '' };
const MOST_SEATS = 8;
const MODES = { need: 'Ищу перевозку', offer: 'Могу взять' } as const;

/** How a rider of the company gets to the start, and whom he can take along. */
export function TransportForm({ eventId, userId, value, onSaved, onCancel }: TransportFormProps) {
  const [answer, setAnswer] = useState<TransportAnswer>(value ?? NOTHING);
  const [failed, setFailed] = useState(false);
  const { busy, run } = useOneAtATime();
  const { mode, bike_spaces: bikes, passenger_spaces: seats } = answer;

  const change = (part: Partial<TransportAnswer>) => setAnswer({ ...answer, ...part });
  const save = (saved: TransportAnswer) =>
    run(async () => {
      setFailed(false);
      try {
        await saveTransport(eventId, saved, userId);
      } catch {
        setFailed(true);
        return;
      }
      onSaved();
    });
  return (
    <View style={sheet.form}>
      <Text accessibilityRole="header" style={TYPE.title}>
        Как доберётесь?
      </Text>
      <Text style={TYPE.caption}>Договоритесь о поездке с участниками в чате.</Text>
      <View style={ui.wrap}>
        {(['need', 'offer'] as const).map((key) => (
          <Choice
            key={key}
            label={MODES[key]}
            selected={mode === key}
            disabled={busy}
            onPress={() => change({ mode: key, bike_spaces: key === 'offer' ? 1 : 0 })}
          />
        ))}
      </View>
      {mode === 'offer' ? (
        <>
          <Text style={TYPE.strong}>Сколько мотоциклов можете взять</Text>
          <View style={ui.wrap}>
            {[1, 2, 3].map((count) => (
              <Choice
                key={count}
                label={String(count)}
                selected={bikes === count}
                disabled={busy}
                onPress={() => change({ bike_spaces: count })}
              />
            ))}
          </View>
        </>
      ) : null}
      {mode === 'skip' ? null : (
        <>
          <View style={sheet.seats}>
            <Text style={sheet.seatsText}>{passengerSeats(answer)}</Text>
            <IconButton
              icon="minus"
              label="Уменьшить пассажирские места"
              quick
              disabled={busy || seats === 0}
              onPress={() => change({ passenger_spaces: seats - 1 })}
            />
            <IconButton
              icon="plus"
              label="Добавить пассажирское место"
              quick
              disabled={busy || seats === MOST_SEATS}
              onPress={() => change({ passenger_spaces: seats + 1 })}
            />
          </View>
          <TextInput
            accessibilityLabel="Комментарий о транспорте"
            placeholder="Откуда едете, детали перевозки"
            placeholderTextColor={COLORS.textSecondary}
            selectionColor={COLORS.accent}
            keyboardAppearance="dark"
            multiline
            maxLength={500}
            editable={!busy}
            value={answer.note}
            onChangeText={(note) => change({ note })}
            style={[ui.input, sheet.note]}
          />
          <Button
            title={busy ? 'Сохраняем…' : 'Сохранить транспорт'}
            busy={busy}
            onPress={() => void save(answer)}
          />
        </>
      )}
      {!onCancel || (value && value.mode !== 'skip') ? (
        <Action
          title={value ? 'Убрать информацию о транспорте' : 'Пропустить'}
          disabled={busy}
          onPress={() => void save(NOTHING)}
        />
      ) : null}
      {onCancel ? (
        <Action title="Закрыть без сохранения" disabled={busy} onPress={onCancel} />
      ) : null}
      {failed ? (
        <ErrorText text="Не удалось сохранить. Участие сохраняется; транспорт можно указать позже." />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  form: { gap: SPACE.m },
  seats: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  seatsText: { ...TYPE.strong, ...TABULAR, flex: 1 },
  note: { minHeight: 96, textAlignVertical: 'top' },
});
