/*
 * Finds the borders that areas share, chains loose stretches into long lines and thins lines out.
 * `sharedBorders` counts each stretch by a key and hands those used more than once to
 * `joinStretches`, which follows them from point to point. Both compare points by their text with
 * three decimals, so points that round alike are one point. `simplify` works on a single line and
 * needs neither of them.
 */
import type { Position } from './polyline';

const keyOf = ([lng, lat]: Position) => `${lng.toFixed(3)} ${lat.toFixed(3)}`;

/**
 * The borders inside a set of neighbouring areas: each stretch that two rings share, once, joined
 * to lines that end where three areas meet.
 */
export function sharedBorders(rings: readonly Position[][]): Position[][] {
  const uses = new Map<string, { ends: [Position, Position]; count: number }>();
  for (const ring of rings) {
    for (let index = 1; index < ring.length; index += 1) {
      const ends: [Position, Position] = [ring[index - 1]!, ring[index]!];
      const [from, to] = ends.map(keyOf);
      if (from === to) continue;
      // Neighbouring rings may walk the same stretch in opposite directions, so the smaller text
      // goes first and both give one key.
      const key = from! < to! ? `${from} ${to}` : `${to} ${from}`;
      const stretch = uses.get(key);
      if (stretch) stretch.count += 1;
      else uses.set(key, { ends, count: 1 });
    }
  }
  return joinStretches([...uses.values()].filter(({ count }) => count > 1).map(({ ends }) => ends));
}

export function joinStretches(stretches: readonly [Position, Position][]): Position[][] {
  const at = new Map<string, number[]>();
  stretches.forEach((ends, index) => {
    for (const end of ends) at.set(keyOf(end), [...(at.get(keyOf(end)) ?? []), index]);
  });
  const used = new Set<number>();
  const extend = (line: Position[]) => {
    for (;;) {
      const end = line[line.length - 1]!;
      const here = at.get(keyOf(end)) ?? [];
      const next = here.find((index) => !used.has(index));
      // One stretch here means an open end, three or more a junction: both end the line. A closed
      // loop ends once its last stretch is used.
      if (here.length !== 2 || next === undefined) return line;
      used.add(next);
      const [a, b] = stretches[next]!;
      line.push(keyOf(a) === keyOf(end) ? b : a);
    }
  };
  return stretches.flatMap((ends, index) => {
    if (used.has(index)) return [];
    used.add(index);
    // The first call grows the line from its second end; reversing it lets the other call grow it
    // from the first.
    return [extend(extend([...ends]).reverse())];
  });
}

/** Leaves out the points of a line that lie within `tolerance` degrees of the simpler line. */
export function simplify(line: readonly Position[], tolerance: number): Position[] {
  // Douglas-Peucker with a stack in place of recursion: the ends stay, and each part is split at
  // its farthest point until none lies beyond the tolerance.
  const keep = new Set([0, line.length - 1]);
  const open: [number, number][] = [[0, line.length - 1]];
  for (let part = open.pop(); part; part = open.pop()) {
    const [first, last] = part;
    const [ax, ay] = line[first]!;
    const [bx, by] = line[last]!;
    // A degree of longitude gets shorter away from the equator: at 60° north it counts half.
    const narrowing = Math.cos((ay * Math.PI) / 180);
    const dx = (bx - ax) * narrowing;
    const dy = by - ay;
    const length = Math.hypot(dx, dy);
    let farthest = 0;
    let distance = tolerance;
    for (let index = first + 1; index < last; index += 1) {
      const [x, y] = line[index]!;
      const px = (x - ax) * narrowing;
      const py = y - ay;
      // The cross product divided by the length is the distance from the straight line. In a ring
      // both ends coincide and the length is 0, so the distance from that point is taken.
      const away = length ? Math.abs(px * dy - py * dx) / length : Math.hypot(px, py);
      if (away > distance) {
        distance = away;
        farthest = index;
      }
    }
    // The search starts after `first`, so 0 can't be a found point and means that all lie near
    // enough.
    if (!farthest) continue;
    keep.add(farthest);
    open.push([first, farthest], [farthest, last]);
  }
  return line.filter((_, index) => keep.has(index));
}
