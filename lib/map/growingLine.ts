import type { Feature, MultiLineString } from 'geojson';

import type { Coordinate } from '@/lib/geo/coordinate';

/*
 * A map reads a source anew whenever any of it changes, so a ride that grows by a point each second
 * costs more and more as one source. Here it is cut into pieces that are sources of their own: only
 * the short last one changes. Full pieces of one size join to one of double size, so that even a
 * ride of a hundred thousand points is a dozen sources.
 */

/** How the points of a line become coordinates, and where it has a gap. */
export interface LineRule<Point> {
  coordinateOf(point: Point): Coordinate;
  /** Whether nothing is drawn between these two. */
  isGap(previous: Point, next: Point): boolean;
}

export interface LinePiece {
  /** Stays the same while the piece grows. */
  id: string;
  shape: Feature<MultiLineString>;
}

interface HeldPiece {
  /** The index of its first point. */
  first: number;
  size: number;
  parts: Coordinate[][];
  drawn: LinePiece | null;
}

export interface GrowingLine<Point> {
  points: readonly Point[];
  held: readonly HeldPiece[];
  /** What the map shows. */
  pieces: readonly LinePiece[];
}

const FULL = 256;
const MOST = 16_384;

function draw({ first, size, parts }: HeldPiece): LinePiece {
  const coordinates = parts.filter((part) => part.length > 1);
  return {
    id: size > FULL ? `${first}-${size}` : `${first}`,
    shape: { type: 'Feature', properties: {}, geometry: { type: 'MultiLineString', coordinates } },
  };
}

/** The second piece repeats the end of the first one where the line runs on between them. */
function join(piece: HeldPiece, next: HeldPiece): HeldPiece {
  const end = piece.parts.at(-1);
  const [start, ...rest] = next.parts;
  const runsOn = end && start && end.at(-1) === start[0];
  const parts = runsOn
    ? [...piece.parts.slice(0, -1), [...end, ...start.slice(1)], ...rest]
    : [...piece.parts, ...next.parts];
  return { first: piece.first, size: piece.size + next.size, parts, drawn: null };
}

function joinFullPieces(held: HeldPiece[]): void {
  for (;;) {
    const [piece, next] = held.slice(-2);
    const fits = piece && next && piece.size === next.size && piece.size * 2 <= MOST;
    if (!fits) return;
    held.splice(-2, 2, join(piece, next));
  }
}

function isContinued<Point>(line: GrowingLine<Point> | null, points: readonly Point[]) {
  const before = line?.points ?? [];
  return (
    before.length > 0 &&
    points[0] === before[0] &&
    points[before.length - 1] === before[before.length - 1]
  );
}

/** The line with the points that are new since the last call; any other list begins it anew. */
export function growLine<Point>(
  line: GrowingLine<Point> | null,
  points: readonly Point[],
  { coordinateOf, isGap }: LineRule<Point>,
): GrowingLine<Point> {
  const known = isContinued(line, points) ? line : null;
  const held = [...(known?.held ?? [])];
  const from = known?.points.length ?? 0;
  let tail = held.at(-1);
  if (tail && tail.size < FULL) {
    tail = { ...tail, parts: tail.parts.map((part) => [...part]), drawn: null };
    held[held.length - 1] = tail;
  }
  for (let index = from; index < points.length; index += 1) {
    const point = points[index]!;
    const previous = points[index - 1];
    const runsOn = previous !== undefined && !isGap(previous, point);
    if (!tail || tail.size >= FULL) {
      const end = runsOn && tail?.parts.at(-1)?.at(-1);
      joinFullPieces(held);
      tail = { first: index, size: 0, parts: end ? [[end]] : [], drawn: null };
      held.push(tail);
    }
    if (runsOn) tail.parts.at(-1)?.push(coordinateOf(point));
    else tail.parts.push([coordinateOf(point)]);
    tail.size += 1;
  }
  for (const piece of held) piece.drawn ??= draw(piece);
  const pieces = held.flatMap(({ drawn }) => drawn ?? []);
  return { points, held, pieces: [...pieces, ...joinedSince(known, held)] };
}

/**
 * Pieces that have just become part of a larger one. They stay for one more step, since the map
 * takes a moment to show the larger one.
 */
function joinedSince<Point>(
  known: GrowingLine<Point> | null,
  held: readonly HeldPiece[],
): LinePiece[] {
  const shown = new Set(held.map(({ drawn }) => drawn?.id));
  return (known?.held ?? []).flatMap(({ drawn }) => (drawn && !shown.has(drawn.id) ? drawn : []));
}
