import { EventWeather } from '@/components/weather/EventWeather';
import { hasPublicPoint, type SocialEvent } from '@/lib/events/event';
import { eventDateRange, rideDaySchedule } from '@/lib/events/eventPeriod';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { DEFAULT_TIMEZONE } from '@/lib/events/eventZone';
import { useNow } from '@/lib/time/useNow';

interface RideDaysProps {
  event: SocialEvent;
  refreshKey: number;
}

/** Where the weather of an event is asked for. */
export function eventLocation(event: SocialEvent) {
  return hasPublicPoint(event)
    ? { latitude: event.public_lat, longitude: event.public_lng }
    : undefined;
}

/** The days of an outing with their weather. */
export function RideDays({ event, refreshKey }: RideDaysProps) {
  const { starts_at: start, duration_minutes: minutes, timezone } = event;
  const zone = timezone ?? DEFAULT_TIMEZONE;
  const now = useNow('minute');
  return (
    <EventWeather
      ride
      showHeading={false}
      integrated
      datesOnly={event.status === 'cancelled' || eventHasEnded(event, now)}
      location={eventLocation(event)}
      period={eventDateRange(start, minutes, zone)}
      raceSchedule={rideDaySchedule(start, minutes, zone)}
      timezone={zone}
      approximate={event.location_precision !== 'venue'}
      refreshKey={refreshKey}
    />
  );
}
