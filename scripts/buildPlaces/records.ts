import { isTrack, PLACE_CATEGORIES, type Place, type PlaceCategory } from '@/lib/places/place';
import { surfaceLabel } from '@/lib/places/placeLabels';
import { haversineDistance } from '@/lib/track/geometry';

import { landmark } from './landmark';
import type { SourceObject } from './source';

/** For places whose name nobody has noted. */
const GENERIC_NAMES: Record<PlaceCategory, string> = {
  motocross_track: 'Мотокроссовая трасса',
  enduro_track: 'Эндуро-трасса',
  motorcycle_school: 'Мотошкола',
  motorcycle_service: 'Мотосервис',
  motorcycle_shop: 'Мотомагазин',
  track_unspecified: 'Гоночная трасса',
};

const PHRASES: Partial<Record<PlaceCategory, string>> = {
  motocross_track: 'Трасса для мотокросса',
  enduro_track: 'Трасса для эндуро',
  track_unspecified: 'Трасса для мотоспорта или автоспорта',
};

/** OpenStreetMap's finer words for what riders call the same. */
const SURFACES: Record<string, string> = { earth: 'ground', compacted: 'unpaved' };

const TOWNS = {
  id: 'geonames',
  label: 'GeoNames · CC BY 4.0',
  url: 'https://www.geonames.org/',
};

/** Words that only say what a track is: «Трасса для мотокросса» is no name. */
const KIND_WORDS =
  /^(?:[\s-]|для|по|мото|мото(?:кросс(?:а|у|овая)?|трек|трасса|дром)|автодром|гоночн(?:ая|ый)|кросс|полигон|трасса|трек|motocross|enduro|circuit|track)+$/i;

/** Tracks that are closer than this are parts of one ground to a rider. */
const GROUND_M = 700;

const ownName = ({ name }: SourceObject) => (KIND_WORDS.test(name) ? '' : name);
const namesOf = (objects: readonly SourceObject[]) => [
  ...new Set(objects.flatMap((object) => ownName(object) || [])),
];

function areNeighbours(left: readonly SourceObject[], right: readonly SourceObject[]): boolean {
  const position = ({ latitude: lat, longitude: lng }: SourceObject) => ({ lat, lng });
  return left.some((one) =>
    right.some((other) => haversineDistance(position(one), position(other)) < GROUND_M),
  );
}

const categoryOf = (ground: readonly SourceObject[]): PlaceCategory =>
  ground.find(({ category }) => category !== 'track_unspecified')?.category ?? 'track_unspecified';

/** Whether two sets are one ground: tracks that are close, of kinds that fit, under one name at most. */
function isOneGround(left: readonly SourceObject[], right: readonly SourceObject[]): boolean {
  const kinds = new Set([categoryOf(left), categoryOf(right)]);
  kinds.delete('track_unspecified');
  return (
    kinds.size < 2 &&
    isTrack(categoryOf(left)) &&
    isTrack(categoryOf(right)) &&
    namesOf([...left, ...right]).length < 2 &&
    areNeighbours(left, right)
  );
}

/**
 * The objects by the track, or the ground with several tracks, to which they belong. A track of which
 * nobody noted the kind is of the kind of its ground.
 */
function inGrounds(objects: readonly SourceObject[]): SourceObject[][] {
  const joined = new Map<string, SourceObject[]>();
  for (const object of objects) {
    const key = `${object.category} ${object.joined || object.id}`;
    joined.set(key, [...(joined.get(key) ?? []), object]);
  }
  // Tracks of a known kind come first: they draw the others to them.
  const sets = [...joined.values()].sort(
    (left, right) =>
      +(categoryOf(left) === 'track_unspecified') - +(categoryOf(right) === 'track_unspecified'),
  );
  const grounds: SourceObject[][] = [];
  for (const set of sets) {
    let ground = set;
    // One more track can join grounds that were too far from each other.
    for (;;) {
      const index = grounds.findIndex((other) => isOneGround(other, ground));
      const [other] = index < 0 ? [] : grounds.splice(index, 1);
      if (!other) break;
      ground = [...other, ...ground];
    }
    grounds.push(ground);
  }
  return grounds.map((ground) =>
    ground.map((object) => ({ ...object, category: categoryOf(ground) })),
  );
}

function reviewReasons(category: PlaceCategory, objects: readonly SourceObject[]): string[] {
  const reasons: string[] = [];
  if (isTrack(category)) reasons.push('entrance_unknown');
  if (category === 'track_unspecified') reasons.push('discipline_unknown');
  if (objects.some(({ sport }) => sport.includes('mtb'))) {
    reasons.push('motorcycle_vs_bicycle_conflict');
  }
  if (objects.some(({ disused }) => disused)) reasons.push('physical_track_not_confirmed');
  if (namesOf(objects).length === 0) reasons.push('name_missing');
  return [...reasons, 'not_verified_on_site'];
}

/** One record of a set of objects that belong together, or of one of them. */
function placeOf(objects: readonly SourceObject[], set: readonly SourceObject[]): Place {
  const [main, ...others] = objects;
  // All parts of a track are described by the same surroundings.
  const [anchor] = set;
  if (!main || !anchor) throw new Error('A place is made of at least one object');
  const { category } = main;
  const fieldSources: Place['fieldSources'] = {};
  const fact = (field: string, read: (object: SourceObject) => string): string | null => {
    const source = objects.find((object) => read(object));
    if (!source) return null;
    fieldSources[field] = [source.id];
    return read(source);
  };

  const near = landmark(anchor);
  const names = namesOf(set);
  const name =
    fact('name', ownName) ??
    // A ground with several names has one for each of some tracks, and none for the others.
    (names.length === 1 ? names[0] : undefined) ??
    `${GENERIC_NAMES[category]}, ${near.town}`;
  const address = isTrack(category) ? near.text : near.town;
  fieldSources.address = [TOWNS.id];
  const written = fact('description', (object) => object.description);
  const surface = fact('surface', (object) => object.surface);
  const length = fact('lengthM', (object) => object.length);
  return {
    id: `osm:${main.id}`,
    // Each may have been a place of its own in an earlier catalog.
    ...(others.length > 0 && { legacyIds: others.map(({ id }) => `osm:${id}`) }),
    name: name.charAt(0).toUpperCase() + name.slice(1).replace(/"([^"]+)"/g, '«$1»'),
    aliases: [
      ...new Set(
        objects.flatMap((object) => [
          ...(object.name && !ownName(object) ? [object.name] : []),
          ...object.aliases,
        ]),
      ),
    ],
    latitude: main.latitude,
    longitude: main.longitude,
    categories: [category],
    disciplines:
      category === 'motocross_track'
        ? ['motocross']
        : category === 'enduro_track'
          ? ['enduro']
          : [],
    address,
    region: main.region,
    description:
      written ??
      `${PHRASES[category] ?? PLACE_CATEGORIES[category].label}. Адрес / ориентир: ${address}.`,
    surface: surface && surfaceLabel(SURFACES[surface] ?? surface),
    phone: fact('phone', (object) => object.phone),
    website: fact('website', (object) => object.website),
    email: fact('email', (object) => object.email),
    openingHours: fact('openingHours', (object) => object.hours),
    fee: null,
    charge: null,
    access: null,
    operator: null,
    contactPerson: null,
    vk: fact('vk', (object) => object.vk),
    telegram: null,
    lengthM: length === null ? null : +length,
    schoolSubtype: null,
    descriptionGenerated: written === null,
    coordinateMethod: main.id.startsWith('node/') ? 'osm_node' : 'osm_way_bounds_centre',
    reviewReasons: reviewReasons(category, objects),
    sources: [
      ...objects.map(({ id }) => ({
        id,
        label: 'OpenStreetMap',
        url: `https://www.openstreetmap.org/${id}`,
      })),
      TOWNS,
    ],
    fieldSources,
    conflicts: {},
  };
}

export interface DuplicateGroup {
  canonicalId: string;
  members: {
    id: string;
    name: string;
    latitude: number;
    longitude: number;
    sourceIds: string[];
  }[];
}

const isNamed = ({ reviewReasons: reasons }: Place) => !reasons.includes('name_missing');
const byText = (left: string, right: string) => (left < right ? -1 : left > right ? 1 : 0);

/** The parts of one track. Those of a complex that have names of their own stay places of their own. */
function groupOf(places: readonly Place[]): DuplicateGroup | null {
  const names = new Set(places.filter(isNamed).map(({ name }) => name));
  const members = places
    .filter((place) => names.size < 2 || !isNamed(place))
    .sort((left, right) => +isNamed(right) - +isNamed(left) || byText(left.id, right.id));
  const [canonical, ...others] = members;
  if (!canonical || others.length === 0) return null;
  return {
    canonicalId: canonical.id,
    members: [canonical, ...others.sort((left, right) => byText(left.id, right.id))].map(
      ({ id, name, latitude, longitude, sources }) => ({
        id,
        name,
        latitude,
        longitude,
        sourceIds: sources.map((source) => source.id).sort(),
      }),
    ),
  };
}

/**
 * The catalog as it is shipped. Parts of a motocross track are records of their own, which the app
 * merges by the groups: so it does with a catalog of the server, too. Other tracks are whole.
 */
export function placeRecords(objects: readonly SourceObject[]): {
  places: Place[];
  groups: DuplicateGroup[];
} {
  const places: Place[] = [];
  const groups: DuplicateGroup[] = [];
  for (const set of inGrounds(objects)) {
    if (set[0]?.category !== 'motocross_track') {
      places.push(placeOf(set, set));
      continue;
    }
    const parts = set.map((object) => placeOf([object], set));
    places.push(...parts);
    const group = groupOf(parts);
    if (group) groups.push(group);
  }
  groups.sort((left, right) => byText(left.canonicalId, right.canonicalId));
  return { places, groups };
}
