import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { Feature, Point } from 'geojson';

import { mercatorY } from '@/lib/map/fitArea';

import { readPlaces, readRegions, type SourcePlace } from '../buildCities/source';
import { SOURCE_FOLDER } from './source';

/** A name on the map, shown from `zoom` on; the smallest `rank` wins where two don't fit. */
export type Label = Feature<Point, { kind: string; name: string; zoom: number; rank: number }>;

function labelAt(lng: number, lat: number, properties: Label['properties']): Label {
  return { type: 'Feature', geometry: { type: 'Point', coordinates: [lng, lat] }, properties };
}

/** The least that a town must weigh for a zoom, however lonely it lies. */
const LEAST_WEIGHT = new Map([
  [2, 4_000_000],
  [3, 350_000],
  [4, 120_000],
  [5, 30_000],
  [6, 8_000],
  [7, 2_000],
  [8, 500],
  [9, 0],
]);
const LAST_TOWN_ZOOM = 10;
/** How far apart the towns of one zoom lie on the screen, in points. */
const SPACING = 64;

/** The largest town of each country or region, which weighs more than others of its size. */
function seatsOf(places: readonly SourcePlace[], areaOf: (place: SourcePlace) => string) {
  const seats = new Map<string, SourcePlace>();
  for (const place of places) {
    const seat = seats.get(areaOf(place));
    if (!seat || place.population > seat.population) seats.set(areaOf(place), place);
  }
  return new Set(seats.values());
}

/** The place on a square map of the world with sides of 1. */
function mercator({ lon, lat }: SourcePlace): [x: number, y: number] {
  return [lon / 360 + 0.5, mercatorY(lat)];
}

/**
 * The first zoom of each town: heavy ones take their place first, the others come when there is
 * room beside them. So a lonely town of the north shows earlier than a suburb five times its size.
 */
function townZooms(places: readonly SourcePlace[], weightOf: (place: SourcePlace) => number) {
  const zooms = new Map<SourcePlace, number>();
  const byWeight = [...places].sort((a, b) => weightOf(b) - weightOf(a) || a.id - b.id);
  for (const [zoom, leastWeight] of LEAST_WEIGHT) {
    const cell = SPACING / (512 * 2 ** zoom);
    const taken = new Map<string, [number, number][]>();
    const take = (place: SourcePlace) => {
      const [x, y] = mercator(place);
      const key = `${Math.floor(x / cell)} ${Math.floor(y / cell)}`;
      taken.set(key, [...(taken.get(key) ?? []), [x, y]]);
    };
    const isFree = (place: SourcePlace) => {
      const [x, y] = mercator(place);
      for (let column = -1; column <= 1; column += 1) {
        for (let row = -1; row <= 1; row += 1) {
          const key = `${Math.floor(x / cell) + column} ${Math.floor(y / cell) + row}`;
          if (taken.get(key)?.some(([px, py]) => Math.hypot(px - x, py - y) < cell)) return false;
        }
      }
      return true;
    };
    for (const place of zooms.keys()) take(place);
    for (const place of byWeight) {
      if (zooms.has(place) || weightOf(place) < leastWeight || !isFree(place)) continue;
      zooms.set(place, zoom);
      take(place);
    }
  }
  return zooms;
}

export function townLabels(): Label[] {
  const places = readPlaces();
  const capitals = seatsOf(places, (place) => place.region.slice(0, 2));
  const seats = seatsOf(places, (place) => place.region);
  const weightOf = (place: SourcePlace) =>
    place.population * (capitals.has(place) ? 4 : seats.has(place) ? 2 : 1);
  const zooms = townZooms(places, weightOf);
  return places.map((place) => {
    const zoom = zooms.get(place) ?? LAST_TOWN_ZOOM;
    return labelAt(place.lon, place.lat, {
      kind: capitals.has(place) ? 'capital' : 'town',
      name: place.name,
      zoom,
      // Sorted by zoom first, so that a name that shows never gives way to one that comes later.
      rank: zoom * 100 - Math.round(10 * Math.log10(place.population + 1)),
    });
  });
}

export function regionLabels(): Label[] {
  const towns = new Set(readPlaces().map(({ name }) => name));
  return readRegions()
    .filter(({ code, name }) => /^(RU|BY)-/.test(code) && !towns.has(name))
    .map(({ name, lon, lat, bounds: [west, south, east, north] }) => {
      const size = Math.min(east - west, 40) * (north - south);
      const zoom = size > 200 ? 4 : size > 25 ? 5 : 6;
      return labelAt(lon, lat, { kind: 'region', name, zoom, rank: zoom * 100 });
    });
}

/** Countries, waters and mountains. */
export function natureLabels(): Label[] {
  const [, ...rows] = readFileSync(path.join(SOURCE_FOLDER, 'names.tsv'), 'utf8')
    .trimEnd()
    .split('\n');
  return rows.map((row) => {
    const [kind = '', name = '', lat = '', lon = '', zoom = ''] = row.split('\t');
    return labelAt(+lon, +lat, { kind, name, zoom: +zoom, rank: +zoom * 100 });
  });
}
