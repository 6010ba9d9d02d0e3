import {
  Clipper,
  Clipper64,
  ClipType,
  FillRule,
  PolyTree64,
  type Paths64,
  type PolyPath64,
} from 'clipper2-ts';

import type { ExplorationCoverage } from '../records';
import { areaOf, featureOf } from './grid';
import type { Rest } from './rest';

const JOINED_AT_ONCE = 4;
/** Well below what a record may hold. */
const MAX_POSITIONS = 250_000;
/** Grid steps, about metres. */
const FIRST_TOLERANCE = 4;
/** A spot of 30 by 30 metres that a ride went around is no unexplored land. */
const LEAST_M2 = 900;

export function unite(paths: Paths64): Paths64 {
  return Clipper.union(paths, FillRule.NonZero);
}

/** Joins neighbours first: each piece then takes part in few joins, and most of them are small. */
export async function uniteAll(pieces: Paths64[], rest: Rest): Promise<Paths64> {
  let level = pieces;
  while (level.length > 1) {
    const next: Paths64[] = [];
    for (let index = 0; index < level.length; index += JOINED_AT_ONCE) {
      next.push(unite(level.slice(index, index + JOINED_AT_ONCE).flat()));
      await rest();
    }
    level = next;
  }
  return level[0] ?? [];
}

/** Each outline with the holes in it; an island in a hole is an outline of its own. */
function polygonsOf(land: Paths64): Paths64[] {
  const clipper = new Clipper64();
  const tree = new PolyTree64();
  clipper.addSubject(land);
  clipper.execute(ClipType.Union, FillRule.NonZero, tree);
  const polygons: Paths64[] = [];
  const collect = (parent: PolyPath64) => {
    for (let index = 0; index < parent.count; index += 1) {
      const outline = parent.child(index);
      const rings = [outline.poly!];
      for (let number = 0; number < outline.count; number += 1) {
        const hole = outline.child(number);
        if (areaOf([[...hole.poly!].reverse()]) < LEAST_M2) continue;
        rings.push(hole.poly!);
        collect(hole);
      }
      if (areaOf([outline.poly!]) >= LEAST_M2) polygons.push(rings);
    }
  };
  collect(tree);
  return polygons;
}

const positionsIn = (polygons: Paths64[]) =>
  polygons.flat().reduce((sum, ring) => sum + ring.length + 1, 0);

/** The record of some land, joined to one. What has a great many corners is drawn more simply. */
export async function coverageOf(land: Paths64, rest: Rest): Promise<ExplorationCoverage | null> {
  let polygons = polygonsOf(land);
  await rest();
  for (let tolerance = FIRST_TOLERANCE; positionsIn(polygons) > MAX_POSITIONS; tolerance *= 2) {
    polygons = polygonsOf(Clipper.simplifyPaths(polygons.flat(), tolerance));
    await rest();
  }
  return featureOf(polygons);
}
