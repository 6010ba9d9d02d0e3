import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { EventMeeting, SocialEvent } from '@/lib/events/event';
import { meetingPoint } from '@/lib/events/meetingPoint';
import { placeLines } from '@/lib/events/placeLines';

import { MeetingDirections } from './MeetingDirections';
import { MeetingMap } from './MeetingMap';

interface RidePlaceProps {
  event: SocialEvent;
  /** Only the company gets it. */
  meeting?: EventMeeting | null;
}

/** Where an outing starts, as exactly as this rider may know it. */
export function RidePlace({ event, meeting }: RidePlaceProps) {
  const isCancelled = event.status === 'cancelled';
  const known = !isCancelled && meeting?.event_id === event.id ? meeting : null;
  const point = meetingPoint(event, known);
  const [longitude = 0, latitude = 0] = point?.coordinate ?? [];
  const [place, town] = placeLines(event);
  const details = known?.meeting_details.trim();
  return (
    <View style={sheet.section}>
      <View style={sheet.heading}>
        <Text accessibilityRole="header" style={TYPE.section}>
          {known ? 'Место встречи' : 'Место выезда'}
        </Text>
        {point?.private ? (
          <View style={sheet.note}>
            <Icon name="lock" size={14} color={COLORS.textSecondary} />
            <Text style={TYPE.caption}>Для участников</Text>
          </View>
        ) : null}
      </View>
      <View style={sheet.place}>
        <Icon name="place" size={20} color={COLORS.accent} />
        <View style={sheet.lines}>
          <Text style={TYPE.strong}>{place}</Text>
          {town ? <Text style={TYPE.caption}>{town}</Text> : null}
        </View>
      </View>
      {point ? (
        <MeetingMap
          key={`${event.id} ${point.private} ${latitude} ${longitude}`}
          latitude={latitude}
          longitude={longitude}
          label={point.label}
          privatePoint={point.private}
          approximate={!point.private && event.location_precision !== 'venue'}
        />
      ) : null}
      {details ? (
        <Text selectable style={TYPE.body}>
          {details}
        </Text>
      ) : null}
      {point?.private ? (
        <MeetingDirections
          key={`${latitude} ${longitude}`}
          latitude={latitude}
          longitude={longitude}
        />
      ) : null}
      {point || isCancelled ? null : (
        <Text style={TYPE.caption}>
          {known ? 'Точная точка встречи пока не указана.' : 'Место на карте пока не указано.'}
        </Text>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  section: { gap: SPACE.m },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.m },
  note: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  place: { flexDirection: 'row', gap: SPACE.s },
  lines: { flex: 1, gap: 2 },
});
