import { Clipper, FillRule, type Paths64, type Point64 } from 'clipper2-ts';

import type { ExplorationCoverage } from '../records';
import { cellAt, cutIntoCells, withoutOverlap, type Land } from './cells';
import { areaOf, pathsOf } from './grid';
import { unite } from './outline';
import { isWithin } from './placeIndex';
import type { Rest } from './rest';

/** What isn't worth an outline of its own. */
const LEAST_M2 = 1;

/** Hears of land piece by piece, with the cell that holds it. */
export type OnLand = (cell: number, land: Paths64) => void;

export interface LandBook {
  has(point: Point64): boolean;
  /** Answers the square metres that were new, and names them to the listener. */
  add(coverage: ExplorationCoverage, rest: Rest, onNewLand: OnLand): Promise<number>;
  /** Calls for all land, cell by cell. */
  read(rest: Rest, onLand: OnLand): Promise<void>;
  /** All of it, in the pieces of the cells. */
  pieces(): Paths64;
}

export function createLandBook(known: ExplorationCoverage | null): LandBook {
  const land: Land = known ? cutIntoCells(pathsOf(known)) : new Map();
  return {
    has(point) {
      const there = land.get(cellAt(point.x, point.y));
      return there !== undefined && isWithin(point, there);
    },
    async add(coverage, rest, onNewLand) {
      let total = 0;
      for (const [cell, part] of cutIntoCells(pathsOf(coverage))) {
        const there = land.get(cell);
        const added = there ? Clipper.difference(part, there, FillRule.NonZero) : part;
        const fresh = withoutOverlap(cell, added);
        const area = areaOf(fresh);
        if (area >= LEAST_M2) {
          land.set(cell, there ? unite([...there, ...part]) : part);
          onNewLand(cell, fresh);
          total += area;
        }
        await rest();
      }
      return total;
    },
    async read(rest, onLand) {
      for (const [cell, there] of land) {
        onLand(cell, withoutOverlap(cell, there));
        await rest();
      }
    },
    pieces: () => [...land.values()].flat(),
  };
}
