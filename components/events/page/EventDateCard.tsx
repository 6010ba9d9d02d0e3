import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface EventDateCardProps {
  startsAt: string;
  timezone?: string | null;
  /** Minutes. */
  duration: number;
}

/** When an event begins, by the clocks of its place. */
export function EventDateCard({ startsAt, timezone, duration }: EventDateCardProps) {
  const format = new Intl.DateTimeFormat('ru-RU', {
    timeZone: timezone ?? undefined,
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    weekday: 'long',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
  const parts = format.formatToParts(new Date(startsAt));
  const part = (type: Intl.DateTimeFormatPartTypes) =>
    parts.find((item) => item.type === type)?.value ?? '';
  const weekday = part('weekday');
  return (
    <Card style={sheet.card}>
      <View style={sheet.day}>
        <Text style={sheet.number}>{part('day')}</Text>
        <Text style={TYPE.strong}>{part('month')}</Text>
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>{weekday.charAt(0).toUpperCase() + weekday.slice(1)}</Text>
        <Text style={sheet.time}>{`Начало в ${part('hour')}:${part('minute')}`}</Text>
        <Text style={TYPE.caption}>{`${duration} мин · ${part('year')} г.`}</Text>
        <Text style={TYPE.caption}>{timezone ? 'Время места проведения' : 'Время телефона'}</Text>
      </View>
    </Card>
  );
}

const sheet = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: SPACE.l },
  day: { minWidth: 88, alignItems: 'center' },
  number: { ...TABULAR, fontSize: 44, lineHeight: 50, fontWeight: '700', color: COLORS.accent },
  texts: { flex: 1, gap: 2 },
  time: { ...TYPE.body, ...TABULAR },
});
