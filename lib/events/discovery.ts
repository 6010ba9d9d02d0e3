import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import type { MapItem } from '@/lib/map/mapItems';
import type { Race } from '@/lib/races/race';
import { disciplineLabel, raceDateLabel } from '@/lib/races/raceLabels';
import { isRaceHttpsUrl } from '@/lib/races/raceLinks';

interface DiscoveryFields {
  /** "race:<id>" or "event:<id>". */
  key: string;
  kind: 'race' | 'ride';
  title: string;
  /** First and last local day, YYYY-MM-DD. */
  day: string;
  endDay: string;
  /** The exact end, which only riders' events have. */
  endTime?: number;
  city: string;
  region: string;
  place: string;
  discipline: 'mx' | 'enduro';
  cancelled: boolean;
  point?: GeoPoint;
  /** The point stands for a town or a district, not for the spot itself. */
  approximate: boolean;
}

/** A race of the calendar, or an event that riders organise (which may be a race as well). */
export type DiscoveryItem =
  | (DiscoveryFields & {
      source: 'race';
      race: Race;
      country: string;
    })
  | (DiscoveryFields & {
      source: 'event';
      event: { id: string; status: string };
      country?: undefined;
    });

function raceItem(race: Race): DiscoveryItem {
  const { coordinates: point } = race;
  return {
    source: 'race',
    race,
    key: `race:${race.id}`,
    kind: 'race',
    title: race.title,
    day: race.start_date,
    endDay: race.end_date,
    country: race.country_code,
    city: race.city ?? '',
    region: race.region ?? '',
    place: race.place ?? '',
    discipline: race.discipline.endsWith('enduro') ? 'enduro' : 'mx',
    cancelled: race.status === 'cancelled',
    point: point && isOnEarth(point) ? point : undefined,
    approximate: point?.precision !== 'published_pin',
  };
}

/** Riders can't organise events in the app yet: there are no such records to hand over. */
export function buildDiscoveryItems(
  races: readonly Race[],
  _events: readonly never[],
): DiscoveryItem[] {
  return [...new Map(races.map((race) => [race.id, raceItem(race)])).values()];
}

/** The device's day, YYYY-MM-DD. */
export function localDay(time: Date): string {
  const [month, day] = [time.getMonth() + 1, time.getDate()].map((n) => `${n}`.padStart(2, '0'));
  return `${time.getFullYear()}-${month}-${day}`;
}

export function itemIsPast(item: DiscoveryItem, now: Date): boolean {
  return item.endTime === undefined ? item.endDay < localDay(now) : item.endTime <= now.getTime();
}

const DISCIPLINES = { mx: 'Мотокросс', enduro: 'Эндуро' };

/** The markers of the items that have a point. */
export function discoveryMapItems(items: readonly DiscoveryItem[]): MapItem[] {
  return items.flatMap((item) => {
    if (!item.point) return [];
    const id = item.source === 'race' ? item.race.id : item.event.id;
    const where = [...new Set([item.city, item.region])].filter(Boolean).join(', ');
    const days = raceDateLabel({ start_date: item.day, end_date: item.endDay });
    const poster = item.source === 'race' ? item.race.poster?.url : undefined;
    const discipline =
      item.source === 'race' ? disciplineLabel(item.race.discipline) : DISCIPLINES[item.discipline];
    return {
      key: item.key,
      id,
      category: item.kind === 'race' ? 'race' : 'event',
      title: item.title,
      subtitle: `${item.approximate ? 'Примерно · ' : ''}${where}`,
      meta: `${item.cancelled ? 'Отменено · ' : ''}${discipline} · ${days}`,
      coordinate: [item.point.longitude, item.point.latitude],
      href: `/${item.source}/${id}`,
      posterUrl: isRaceHttpsUrl(poster) ? poster : undefined,
    };
  });
}
