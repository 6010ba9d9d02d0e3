import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import type { GarageEvent } from '@/lib/garage/garageEvents';
import type { GarageProjection, ServiceRecord } from '@/lib/garage/projection';

import { GarageButton } from './GarageButton';
import { hoursText } from './garageTexts';

interface ServiceHistoryProps {
  garage: GarageProjection;
  events: readonly GarageEvent[];
  /** Something is being saved. */
  busy: boolean;
  onCorrect: (record: ServiceRecord) => void;
}

function newestFirst<Key extends string>(...keys: Key[]) {
  return (a: Record<Key, string>, b: Record<Key, string>) => {
    const key = keys.find((one) => a[one] !== b[one]);
    return key ? (a[key] < b[key] ? 1 : -1) : 0;
  };
}

function timeText(timestamp: string): string {
  return new Date(timestamp).toLocaleString('ru-RU', {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

/** What was done on the motorcycle, and what its counter showed when. */
export function ServiceHistory({ garage, events, busy, onCorrect }: ServiceHistoryProps) {
  const titles = new Map(garage.tasks.map(({ id, title }) => [id, title]));
  const services = [...garage.services].sort(newestFirst('date', 'updatedAt'));
  const readings = events
    .filter((event) => event.kind === 'reading')
    .sort(newestFirst('createdAt'));
  return (
    <>
      {services.map((record) => (
        <Card key={record.id} style={record.voided && sheet.voided}>
          <View style={sheet.texts}>
            <Text style={TYPE.title}>
              {record.date} · {hoursText(record.hours)} мч{record.voided ? ' · отменено' : ''}
            </Text>
            {record.taskIds.map((id) => (
              <Text key={id} style={TYPE.body}>
                {titles.get(id) ?? id}
              </Text>
            ))}
            {record.note ? <Text style={TYPE.caption}>{record.note}</Text> : null}
          </View>
          {record.voided ? null : (
            <GarageButton
              title="Исправить / отменить"
              secondary
              disabled={busy}
              onPress={() => onCorrect(record)}
            />
          )}
        </Card>
      ))}
      {services.length === 0 ? (
        <Text style={sheet.empty}>
          Здесь появятся выполненные работы. Можно добавить прошлое обслуживание, указав его дату и
          моточасы.
        </Text>
      ) : null}
      {readings.length > 0 ? (
        <Card>
          <Text accessibilityRole="header" style={TYPE.title}>
            Сверки счётчика
          </Text>
          {readings.map(({ id, payload }) => (
            <View key={id}>
              <Text style={TYPE.body}>
                {timeText(payload.observedAt)} · {hoursText(payload.hours)} мч
              </Text>
              {payload.note ? <Text style={TYPE.caption}>{payload.note}</Text> : null}
            </View>
          ))}
        </Card>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  texts: { gap: SPACE.xs },
  voided: { opacity: OPACITY.pressed },
  empty: { ...TYPE.body, paddingVertical: SPACE.l },
});
