/** A track, school, service or shop for riders. */
export interface Place {
  id: string;
  /** Earlier ids, also those of records that were merged into this one. */
  legacyIds?: string[];
  /** A word for what it is where nobody knows its name. */
  name: string;
  aliases: string[];
  latitude: number;
  longitude: number;
  /** The first one is what the place mainly is. */
  categories: PlaceCategory[];
  disciplines: string[];
  /** Street and house, or the nearest town. */
  address: string | null;
  region: string | null;
  description: string | null;
  /** In words, or as OpenStreetMap writes it; so are the opening hours and the access. */
  surface: string | null;
  phone: string | null;
  website: string | null;
  email: string | null;
  openingHours: string | null;
  fee: string | null;
  charge: string | null;
  access: string | null;
  operator: string | null;
  contactPerson: string | null;
  vk: string | null;
  telegram: string | null;
  lengthM: number | null;
  schoolSubtype: string | null;
  /** Made of category and address, not written by anybody. */
  descriptionGenerated: boolean;
  coordinateMethod: string;
  /** What to check before going there: keys of `PLACE_REVIEW_LABELS`. */
  reviewReasons: string[];
  sources: PlaceSource[];
  /** Which sources gave a field its value. */
  fieldSources: Record<string, string[]>;
  /** The values of a field on which the sources disagree. */
  conflicts: Record<string, string[]>;
  /** Track layouts of an outside directory, unchecked: see `placeLayouts`. */
  mototrek?: unknown;
}

/** What the sources say of a place in words, in the order in which their disagreements are listed. */
export const PLACE_TEXTS = [
  'region',
  'address',
  'description',
  'surface',
  'phone',
  'website',
  'email',
  'openingHours',
  'fee',
  'charge',
  'access',
  'operator',
  'contactPerson',
  'vk',
  'telegram',
] as const satisfies (keyof Place)[];

export interface PlaceSource {
  id: string;
  label: string;
  url: string;
}

export interface PlaceCatalogMetadata {
  version: string;
  /** YYYY-MM-DD */
  snapshotDate: string;
  count: number;
  catalogSha256: string;
  generatorSha256: string;
  sources: { name: string; url: string; license: string; attribution: string }[];
}

export interface PlaceSnapshot {
  metadata: PlaceCatalogMetadata;
  places: Place[];
}

export type PlaceCategory =
  | 'motocross_track'
  | 'enduro_track'
  | 'motorcycle_school'
  | 'motorcycle_service'
  | 'motorcycle_shop'
  | 'track_unspecified';

interface CategoryLook {
  label: string;
  shortLabel: string;
  color: string;
  /** One or two letters on cards. */
  symbol: string;
}

/** In the order of the filters. */
export const PLACE_CATEGORIES: Record<PlaceCategory, CategoryLook> = {
  motocross_track: {
    label: 'Мотокросс',
    shortLabel: 'Мотокросс',
    color: '#FF6B35',
    symbol: 'MX',
  },
  enduro_track: { label: 'Эндуро', shortLabel: 'Эндуро', color: '#4ADE80', symbol: 'EN' },
  motorcycle_school: { label: 'Мотошколы', shortLabel: 'Школы', color: '#A78BFA', symbol: 'У' },
  motorcycle_service: {
    label: 'Мотосервисы',
    shortLabel: 'Сервис',
    color: '#60A5FA',
    symbol: 'С',
  },
  motorcycle_shop: {
    label: 'Мотомагазины',
    shortLabel: 'Магазины',
    color: '#FBBF24',
    symbol: 'М',
  },
  track_unspecified: {
    label: 'Трасса',
    shortLabel: 'Другие трассы',
    color: '#A1A1AA',
    symbol: 'Т',
  },
};

export type PlaceFilter = 'all' | PlaceCategory;

export const PLACE_FILTERS: readonly PlaceFilter[] = [
  'all',
  ...(Object.keys(PLACE_CATEGORIES) as PlaceCategory[]),
];

export const isTrack = (category: PlaceFilter) =>
  category === 'motocross_track' || category === 'enduro_track' || category === 'track_unspecified';

/** The category that a place is drawn with: the one that the rider looks for, if it has it. */
export function primaryCategory(
  categories: readonly PlaceCategory[],
  filter: PlaceFilter = 'all',
): PlaceCategory {
  if (filter !== 'all' && categories.includes(filter)) return filter;
  return categories[0] ?? 'track_unspecified';
}
