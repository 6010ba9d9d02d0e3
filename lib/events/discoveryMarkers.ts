import type { MapItem } from '@/lib/map/mapItems';
import { DISCIPLINES } from '@/lib/profile/riderLabels';
import { disciplineLabel, raceDateLabel } from '@/lib/races/raceLabels';
import { isRaceHttpsUrl } from '@/lib/races/raceLinks';

import type { DiscoveryItem } from './discoveryItem';
import type { SocialEvent } from './event';
import { formatEventPeriod } from './eventPeriod';
import { DEFAULT_TIMEZONE } from './eventZone';

/** When it takes place, in the zone of the event. */
function eventTimeLabel({ kind, starts_at, duration_minutes, timezone }: SocialEvent): string {
  if (kind === 'ride') {
    return formatEventPeriod(starts_at, duration_minutes, timezone);
  }
  return new Date(starts_at).toLocaleString('ru-RU', {
    timeZone: timezone ?? DEFAULT_TIMEZONE,
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
  });
}

const timeLabels = new WeakMap<SocialEvent, string>();

/** Writing a date takes long, and the map and its search ask for the same ones. */
function knownTimeLabel(event: SocialEvent): string {
  let label = timeLabels.get(event);
  if (label === undefined) timeLabels.set(event, (label = eventTimeLabel(event)));
  return label;
}

function raceMarker({ race }: DiscoveryItem & { source: 'race' }) {
  const poster = race.poster?.url;
  return {
    id: race.id,
    what: `${disciplineLabel(race.discipline)} · ${raceDateLabel(race)}`,
    href: `/race/${race.id}` as const,
    posterUrl: isRaceHttpsUrl(poster) ? poster : undefined,
  };
}

function eventMarker({ event, discipline }: DiscoveryItem & { source: 'event' }) {
  return {
    id: event.id,
    what: `${DISCIPLINES[discipline]} · ${knownTimeLabel(event)}`,
    href: `/event/${event.id}` as const,
    posterUrl: undefined,
  };
}

/** The markers of the items that have a point. */
export function discoveryMapItems(items: readonly DiscoveryItem[]): MapItem[] {
  return items.flatMap((item) => {
    if (!item.point) return [];
    const { what, ...marker } = item.source === 'race' ? raceMarker(item) : eventMarker(item);
    const where = [...new Set([item.city, item.region])].filter(Boolean).join(', ');
    return {
      ...marker,
      key: item.key,
      category: item.kind === 'race' ? 'race' : 'event',
      title: item.title,
      subtitle: `${item.approximate ? 'Примерно · ' : ''}${where}`,
      meta: `${item.cancelled ? 'Отменено · ' : ''}${what}`,
      coordinate: [item.point.longitude, item.point.latitude],
    };
  });
}
