import type { GeoPoint } from '@/lib/map/coordinate';
import type { MapItem } from '@/lib/map/mapItems';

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
      race: { id: string; country_code: string };
      country: string;
    })
  | (DiscoveryFields & {
      source: 'event';
      event: { id: string; status: string };
      country?: undefined;
    });

/** The app knows no races and no events yet: there are no records to hand over, and no items. */
export function buildDiscoveryItems(
  _races: readonly never[],
  _events: readonly never[],
): DiscoveryItem[] {
  return [];
}

function localDay(time: Date): string {
  const [month, day] = [time.getMonth() + 1, time.getDate()].map((n) => `${n}`.padStart(2, '0'));
  return `${time.getFullYear()}-${month}-${day}`;
}

export function itemIsPast(item: DiscoveryItem, now: Date): boolean {
  return item.endTime === undefined ? item.endDay < localDay(now) : item.endTime <= now.getTime();
}

const dayText = (day: string) =>
  new Date(day).toLocaleDateString('ru', { day: 'numeric', month: 'long', timeZone: 'UTC' });

/** The markers of the items that have a point. */
export function discoveryMapItems(items: readonly DiscoveryItem[]): MapItem[] {
  return items.flatMap((item) => {
    if (!item.point) return [];
    const id = item.source === 'race' ? item.race.id : item.event.id;
    const where = [...new Set([item.city, item.region])].filter(Boolean).join(', ');
    const days = [...new Set([item.day, item.endDay])].map(dayText).join(' — ');
    const discipline = item.discipline === 'mx' ? 'Мотокросс' : 'Эндуро';
    return {
      key: item.key,
      id,
      category: item.kind === 'race' ? 'race' : 'event',
      title: item.title,
      subtitle: `${item.approximate ? 'Примерно · ' : ''}${where}`,
      meta: `${item.cancelled ? 'Отменено · ' : ''}${discipline} · ${days}`,
      coordinate: [item.point.longitude, item.point.latitude],
      href: `/${item.source}/${id}`,
    };
  });
}
