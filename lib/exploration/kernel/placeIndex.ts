import {
  Clipper,
  FillRule,
  PointInPolygonResult,
  type Paths64,
  type Point64,
  type Rect64,
} from 'clipper2-ts';

import type { ExplorationCatalog, ExplorationPlace } from '../records';
import { cellAt, cellBounds } from './cells';
import { areaOf, pathsOf } from './grid';

/** What a place has of one cell: all of it, or what lies within these outlines. */
interface PlacePart {
  place: ExplorationPlace;
  inside: Paths64 | 'all';
}

/** Finds the places of a catalog by where they are, however many there are. */
export interface PlaceIndex {
  /** The places that a point of the grid lies in. */
  around(point: Point64): ExplorationPlace[];
  /** Adds the square metres that land within one cell has in each place, by the place's id. */
  addAreas(cell: number, land: Paths64, areas: Map<string, number>): void;
}

const isClose = (a: Rect64, b: Rect64) =>
  a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;

function areaOfRectangle({ left, top, right, bottom }: Rect64): number {
  return areaOf([Clipper.makePath([left, top, right, top, right, bottom, left, bottom])]);
}

/** Holes count: a point in one lies within two outlines. */
export function isWithin(point: Point64, land: Paths64): boolean {
  let isInside = false;
  for (const ring of land) {
    const isOutside = Clipper.pointInPolygon(point, ring) === PointInPolygonResult.IsOutside;
    if (!isOutside) isInside = !isInside;
  }
  return isInside;
}

export function createPlaceIndex(places: readonly ExplorationPlace[]): PlaceIndex {
  const bounded = places.map((place) => ({
    place,
    bounds: Clipper.getBoundsPaths(pathsOf(place.boundary)),
  }));
  const outlines = new Map<ExplorationPlace, Paths64>();
  const cells = new Map<number, PlacePart[]>();

  function outlinesOf(place: ExplorationPlace): Paths64 {
    const paths = outlines.get(place) ?? pathsOf(place.boundary);
    outlines.set(place, paths);
    return paths;
  }

  function partsOf(cell: number): PlacePart[] {
    const known = cells.get(cell);
    if (known) return known;
    const bounds = cellBounds(cell);
    const whole = areaOfRectangle(bounds) * 0.999_999;
    const parts: PlacePart[] = [];
    for (const { place, bounds: around } of bounded) {
      if (!isClose(around, bounds)) continue;
      const inside = Clipper.rectClip(bounds, outlinesOf(place));
      const area = areaOf(inside);
      if (area > 0) parts.push({ place, inside: area > whole ? 'all' : inside });
    }
    cells.set(cell, parts);
    return parts;
  }

  return {
    around: (point) =>
      partsOf(cellAt(point.x, point.y))
        .filter(({ inside }) => inside === 'all' || isWithin(point, inside))
        .map(({ place }) => place),
    addAreas(cell, land, areas) {
      for (const { place, inside } of partsOf(cell)) {
        const common = inside === 'all' ? land : Clipper.intersect(land, inside, FillRule.NonZero);
        areas.set(place.id, (areas.get(place.id) ?? 0) + areaOf(common));
      }
    },
  };
}

const indexes = new WeakMap<ExplorationCatalog, PlaceIndex>();

/** Made once for each catalog. */
export function placeIndexOf(catalog: ExplorationCatalog): PlaceIndex {
  const index = indexes.get(catalog) ?? createPlaceIndex(catalog.places);
  indexes.set(catalog, index);
  return index;
}
