import { keepPauses } from './keepPauses';
import type { TrackPoint } from './trackPoint';

/** Real ground this near the sea can be at 0. */
const SEA_LEVEL_REACH_M = 30;

/** Phones write exactly 0 where they measured no altitude. */
export function hasAltitude({ alt }: TrackPoint): boolean {
  return alt !== 0;
}

/**
 * Leaves out runs of zeros that stand for "not measured": those whose neighbours lie too high or
 * too low for the rider to have been at sea level in between. Without any it answers the same list.
 */
export function withoutMissing<Item>(
  items: readonly Item[],
  altitudeOf: (item: Item) => number,
): readonly Item[] {
  const isZero = (item: Item) => altitudeOf(item) === 0;
  if (!items.some(isZero)) return items;
  const measured: Item[] = [];
  for (let start = 0; start < items.length;) {
    let end = start + 1;
    while (end < items.length && isZero(items[end]!) === isZero(items[start]!)) end += 1;
    const neighbours = [items[start - 1], items[end]].filter((item) => item !== undefined);
    const isMissing =
      isZero(items[start]!) &&
      neighbours.length > 0 &&
      neighbours.every((item) => Math.abs(altitudeOf(item)) > SEA_LEVEL_REACH_M);
    if (!isMissing) for (let index = start; index < end; index += 1) measured.push(items[index]!);
    start = end;
  }
  return measured;
}

/** The points of a track from which a climb can be measured; a pause stays a pause. */
export function pointsWithAltitude(points: readonly TrackPoint[]): readonly TrackPoint[] {
  const measured = withoutMissing(points, ({ alt }) => alt);
  return measured === points ? points : keepPauses(points, measured);
}
