import type { MultiPolygon, Polygon } from 'geojson';

import type { ExplorationPlace } from '@/lib/exploration/records';

import { decodeLine, encodeLine, type Position } from '../buildBasemap/polyline';

/*
 * A line for each place: its fields and, behind them, its polygons. A polygon's rings are encoded in
 * ten-thousandths of a degree; a space stands between rings, a tab between polygons.
 */

/** The usual text form knows thousandths. */
const FINER = 10;

const scaled = (ring: readonly (readonly number[])[], by: number) =>
  ring.map(([lng = NaN, lat = NaN]): Position => [lng * by, lat * by]);

const unscaled = (ring: Position[]) =>
  ring.map(([lng, lat]) => [Math.round(lng * 1000) / 10_000, Math.round(lat * 1000) / 10_000]);

export function rowOf(place: ExplorationPlace): string {
  const { id, kind, name, country, regionId, center, boundary, source, boundaryVersion } = place;
  const { geometry } = boundary;
  const polygons = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  return [
    ...[id, kind, name, country, regionId ?? '', ...center, source, boundaryVersion],
    ...polygons.map((rings) => rings.map((ring) => encodeLine(scaled(ring, FINER))).join(' ')),
  ].join('\t');
}

export function placeOf(row: string): ExplorationPlace {
  const [id, kind, name, country, region, lng, lat, source, boundaryVersion, ...polygons] =
    row.split('\t');
  const coordinates = polygons.map((rings) =>
    rings.split(' ').map((ring) => unscaled(decodeLine(ring))),
  );
  const geometry: Polygon | MultiPolygon =
    coordinates.length === 1
      ? { type: 'Polygon', coordinates: coordinates[0]! }
      : { type: 'MultiPolygon', coordinates };
  return {
    id: id!,
    kind: kind as ExplorationPlace['kind'],
    name: name!,
    country: country!,
    regionId: region || null,
    center: [Number(lng), Number(lat)],
    boundary: { type: 'Feature', properties: {}, geometry },
    source: source!,
    boundaryVersion: boundaryVersion!,
  };
}
