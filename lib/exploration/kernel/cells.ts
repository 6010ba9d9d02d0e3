import { Clipper, type Paths64, type Rect64 } from 'clipper2-ts';

import { WEST_END } from './grid';

/*
 * Land is kept in cells of some five kilometres, so that a new ride meets only what lies around it,
 * however much the rider has seen elsewhere.
 */
const WIDTH = 10_000;
const HEIGHT = 5000;
const SOUTH_END = -9_000_000;
const COLUMNS = 3601;
/** Neighbours share a strip of one step, since what only touches isn't always joined again. */
const OVERLAP = 1;

/** United land by the number of its cell. */
export type Land = Map<number, Paths64>;

export function cellAt(x: number, y: number): number {
  return Math.floor((y - SOUTH_END) / HEIGHT) * COLUMNS + Math.floor((x - WEST_END) / WIDTH);
}

export function cellBounds(cell: number): Rect64 {
  const left = WEST_END + (cell % COLUMNS) * WIDTH;
  const top = SOUTH_END + Math.floor(cell / COLUMNS) * HEIGHT;
  return { left, top, right: left + WIDTH, bottom: top + HEIGHT };
}

interface Block {
  west: number;
  south: number;
  columns: number;
  rows: number;
}

function halvesOf({ west, south, columns, rows }: Block): [Block, Block] {
  if (columns > rows) {
    const half = columns >> 1;
    return [
      { west, south, columns: half, rows },
      { west: west + half * WIDTH, south, columns: columns - half, rows },
    ];
  }
  const half = rows >> 1;
  return [
    { west, south, columns, rows: half },
    { west, south: south + half * HEIGHT, columns, rows: rows - half },
  ];
}

/** Cuts land into cells: into halves again and again, so that each cut meets only what is near. */
export function cutIntoCells(land: Paths64): Land {
  const cells: Land = new Map();
  if (land.length === 0) return cells;
  const cut = (paths: Paths64, block: Block) => {
    if (paths.length === 0) return;
    const { west, south, columns, rows } = block;
    if (columns * rows === 1) {
      cells.set(cellAt(west, south), paths);
      return;
    }
    for (const half of halvesOf(block)) {
      const right = half.west + half.columns * WIDTH + OVERLAP;
      const bottom = half.south + half.rows * HEIGHT + OVERLAP;
      cut(Clipper.rectClip({ left: half.west, top: half.south, right, bottom }, paths), half);
    }
  };
  const { left, top, right, bottom } = Clipper.getBoundsPaths(land);
  const first = cellBounds(cellAt(left, top));
  const last = cellBounds(cellAt(right, bottom));
  cut(land, {
    west: first.left,
    south: first.top,
    columns: (last.left - first.left) / WIDTH + 1,
    rows: (last.top - first.top) / HEIGHT + 1,
  });
  return cells;
}

/** Without the strips that neighbours have as well: for what is counted. */
export function withoutOverlap(cell: number, land: Paths64): Paths64 {
  return Clipper.rectClip(cellBounds(cell), land);
}
