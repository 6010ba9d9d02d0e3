import type { CityReader } from '@/lib/search/cityIndex';
import type { CityRecord } from '@/lib/search/cityRecord';
import { haversineDistance, type Position } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { shareRoute } from './shareRoute';
import { shareText } from './shareText';

/** The town nearest to a point of the ride. */
export interface SharePlaceMatch {
  key: string;
  city: string;
  /** Empty when unknown. */
  region: string;
  regionKey: string;
}

/** Parts of the way, so that neither the way there nor the way home decides. */
const SAMPLED = [0.2, 0.5, 0.8];
const REACH_M = 50_000;
const LABEL_LENGTH = 72;

/** Towns in a box that is a little wider than the reach, nearest first on a flat map. */
const NEIGHBOURS = `
  SELECT c.payload, r.payload AS region_payload FROM (
    SELECT *, min(dx_straight, 360 - dx_straight) AS dx FROM (
      SELECT *, abs(json_extract(payload, '$.coordinate[1]') - ?1) AS dy,
        abs(json_extract(payload, '$.coordinate[0]') - ?2) AS dx_straight
      FROM cities WHERE id > 0
    )
  ) c LEFT JOIN cities r ON r.id = c.region_id
  WHERE dy <= 0.46 AND dx <= ?3
  ORDER BY dy * dy + dx * dx * ?4
  LIMIT 10`;

export function sharePlaceSamples(points: readonly TrackPoint[]): Position[] {
  const way: (Position & { riddenM: number })[] = [];
  let riddenM = 0;
  for (const line of shareRoute(points).shape.geometry.coordinates) {
    let previous: Position | undefined;
    for (const [lng = 0, lat = 0] of line) {
      const position = { lat, lng };
      if (previous) riddenM += haversineDistance(previous, position);
      way.push({ ...position, riddenM });
      previous = position;
    }
  }
  const samples: Position[] = [];
  for (const part of SAMPLED) {
    const sample = way.find((position) => position.riddenM >= riddenM * part) ?? way.at(-1);
    if (!sample || samples.some(({ lat, lng }) => lat === sample.lat && lng === sample.lng)) {
      continue;
    }
    samples.push({ lat: sample.lat, lng: sample.lng });
  }
  return samples;
}

/** Null when there is no town within 50 km. */
export async function nearestSharePlace(
  database: CityReader,
  sample: Position,
): Promise<SharePlaceMatch | null> {
  const { lat, lng } = sample;
  if (!(Math.abs(lat) <= 85 && Math.abs(lng) <= 180)) return null;
  const narrowing = Math.cos((lat * Math.PI) / 180);
  const rows = await database.getAllAsync<{ payload: string; region_payload: string | null }>(
    NEIGHBOURS,
    [lat, lng, 0.46 / narrowing, narrowing ** 2],
  );
  const [nearest] = rows
    .map((row) => {
      const town: CityRecord = JSON.parse(row.payload);
      const [townLng, townLat] = town.coordinate;
      return { ...row, town, distanceM: haversineDistance(sample, { lat: townLat, lng: townLng }) };
    })
    .sort((a, b) => a.distanceM - b.distanceM);
  if (!nearest || nearest.distanceM > REACH_M) return null;
  const region: CityRecord | null = nearest.region_payload && JSON.parse(nearest.region_payload);
  const geo = region?.geo ?? nearest.town.geo;
  return {
    key: nearest.town.key,
    city: nearest.town.title,
    region: geo?.region ?? '',
    regionKey: `${geo?.countryCode ?? ''}:${geo?.regionId ?? ''}`,
  };
}

/** What all of the ride has in common: its town, else its region, else nothing. */
export function sharePlaceLabel(matches: readonly (SharePlaceMatch | null)[]): string {
  const [first] = matches;
  if (!first) return '';
  if (matches.every((match) => match?.key === first.key)) {
    return shareText(`${first.city} и окрестности`, LABEL_LENGTH);
  }
  if (matches.every((match) => match?.regionKey === first.regionKey)) {
    return shareText(first.region, LABEL_LENGTH);
  }
  return '';
}

/** Where the ride was, in words; empty when that can't be said or nobody waits for it any more. */
export async function resolveSharePlace(
  database: CityReader,
  points: readonly TrackPoint[],
  isCurrent: () => boolean,
): Promise<string> {
  const matches: (SharePlaceMatch | null)[] = [];
  for (const sample of sharePlaceSamples(points)) {
    if (!isCurrent()) return '';
    matches.push(await nearestSharePlace(database, sample));
  }
  return isCurrent() ? sharePlaceLabel(matches) : '';
}
