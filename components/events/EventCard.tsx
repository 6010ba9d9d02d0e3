/*
 * Draws one tappable card for an event: tag, title, date, place, experience levels, pace, meeting
 * spot and attendance. The texts are worked out first from the event and the current day, then
 * laid out from top to bottom. The date and place strings also go into the accessibility label, so
 * what is heard and what is seen come from the same values. Pressing the card runs the handler it
 * was given or, without one, pushes the event's own route.
 */
import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';
import type { AttendanceRow } from '@/lib/events/attendance';
import { EXPERIENCE_LABELS, hasPublicPoint, type SocialEvent } from '@/lib/events/event';
import { formatEventDate } from '@/lib/events/eventDate';
import { formatEventPeriod } from '@/lib/events/eventPeriod';
import { isDayRide } from '@/lib/events/eventTiming';
import { DISCIPLINES } from '@/lib/profile/riderLabels';
import { useNow } from '@/lib/time/useNow';

import { AttendanceSummary } from './AttendanceSummary';

interface EventCardProps {
  event: SocialEvent;
  /**
   * Passed on unchanged to AttendanceSummary, so undefined reaches it when the list has no row for
   * this event.
   */
  attendance?: AttendanceRow;
  /** Opens the event's page by default. */
  onPress?: () => void;
}

/**
 * Management is checked before kind: a guided ride reads 'С ГИДОМ', not 'ПРОХВАТ'. Of the rest,
 * whatever isn't a 'ride' is tagged as a race, so a further kind would need its own branch here.
 */
function kindOf({ management_kind: management, kind }: SocialEvent): string {
  if (management === 'guide') return 'С ГИДОМ';
  return kind === 'ride' ? 'ПРОХВАТ' : 'ГОНКА';
}

/** An event of riders in a list. */
export function EventCard({
  event,
  attendance,
  onPress = () => router.push(`/event/${event.id}`),
}: EventCardProps) {
  const { kind, starts_at: start, duration_minutes: minutes, timezone, city, region } = event;
  const isRide = kind === 'ride';
  // The clock is asked for at day precision and serves as the reference day for a ride's period
  // text.
  const today = useNow('day');
  // A ride's duration is part of its period here. Other events show only their start date, and
  // their minutes are appended to the pace line further down.
  const when = isRide
    ? formatEventPeriod(start, minutes, timezone, today)
    : formatEventDate(start, timezone);
  const where = `${city} · ${region}`;
  // An event without a public point says so after its area: 'Парк' becomes 'Парк · Место на карте
  // уточняется'.
  const spot = `${event.meeting_area}${hasPublicPoint(event) ? '' : ' · Место на карте уточняется'}`;
  const cancelled = event.status === 'cancelled';
  return (
    <Tap
      accessibilityLabel={`${event.title}. ${cancelled ? 'Отменено. ' : ''}${when}. ${where}. Открыть событие`}
      onPress={onPress}
      style={sheet.card}
    >
      <View style={sheet.head}>
        <Text style={sheet.tag}>{`${kindOf(event)} · ${DISCIPLINES[event.discipline]}`}</Text>
        <Icon name="outward" size={18} color={COLORS.textSecondary} />
      </View>
      <Text style={TYPE.title}>{event.title}</Text>
      {cancelled ? <Text style={sheet.cancelled}>Отменено</Text> : null}
      <View style={sheet.fact}>
        <Icon name="calendar" size={16} color={COLORS.text} />
        <Text style={sheet.when}>{unbroken(when)}</Text>
      </View>
      <View style={sheet.fact}>
        <Icon name="place" size={16} color={COLORS.textSecondary} />
        <Text style={sheet.where}>{where}</Text>
      </View>
      {event.experiences.length > 0 ? (
        <View style={sheet.levels}>
          {event.experiences.map((level) => (
            <Text key={level} style={sheet.level}>
              {EXPERIENCE_LABELS[level]}
            </Text>
          ))}
        </View>
      ) : null}
      {isDayRide(event) ? null : (
        <Text style={TYPE.caption}>
          {`Темп: ${event.pace}${isRide ? '' : ` · ${minutes} мин`}`}
        </Text>
      )}
      <Text style={TYPE.caption}>{spot}</Text>
      {event.management_kind === 'guide' ? (
        <Text style={TYPE.caption}>Условия, стоимость и заявка — в карточке поездки</Text>
      ) : null}
      <AttendanceSummary value={attendance} />
    </Tap>
  );
}

/**
 * The level labels need overflow 'hidden' because a Text with a background doesn't clip it to the
 * rounded corners on every platform.
 */
const sheet = StyleSheet.create({
  card: {
    gap: SPACE.s,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  head: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  tag: { ...TYPE.caption, flexShrink: 1, fontWeight: '600', color: COLORS.accent },
  cancelled: { ...TYPE.strong, fontWeight: '700', color: COLORS.danger },
  fact: { flexDirection: 'row', gap: SPACE.s },
  when: { ...TYPE.strong, flexShrink: 1 },
  where: { ...TYPE.body, flexShrink: 1, color: COLORS.textSecondary },
  levels: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.xs },
  level: {
    ...TYPE.caption,
    paddingHorizontal: SPACE.s,
    paddingVertical: 2,
    borderRadius: RADIUS.small,
    overflow: 'hidden',
    color: COLORS.text,
    backgroundColor: COLORS.surfaceLight,
  },
});
