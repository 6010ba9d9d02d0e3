export type PlaceCategory =
  | 'motocross_track'
  | 'enduro_track'
  | 'motorcycle_school'
  | 'motorcycle_service'
  | 'motorcycle_shop'
  | 'track_unspecified';

/** A track, school, service or shop for riders. */
export interface Place {
  id: string;
  name: string;
  aliases: string[];
  /** The first one is what the place mainly is. */
  categories: PlaceCategory[];
  latitude: number;
  longitude: number;
  address: string | null;
  region: string | null;
}

export const PLACE_CATEGORIES: Record<PlaceCategory, { label: string; color: string }> = {
  motocross_track: { label: 'Мотокросс', color: '#FF6B35' },
  enduro_track: { label: 'Эндуро', color: '#4ADE80' },
  motorcycle_school: { label: 'Мотошколы', color: '#A78BFA' },
  motorcycle_service: { label: 'Мотосервисы', color: '#60A5FA' },
  motorcycle_shop: { label: 'Мотомагазины', color: '#FBBF24' },
  track_unspecified: { label: 'Трасса', color: '#A1A1AA' },
};
