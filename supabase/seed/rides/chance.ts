/** Chance that repeats itself: the same seed gives the same numbers, from 0 up to 1. */
export type Chance = () => number;

export function createChance(seed: number): Chance {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

export const between = (chance: Chance, least: number, most: number) =>
  least + chance() * (most - least);

/** A value from -1 to 1 that drifts smoothly, with a new aim at every whole number. */
export function createDrift(chance: Chance): (at: number) => number {
  const aims: number[] = [];
  const aim = (index: number) => {
    while (aims.length <= index) aims.push(chance() * 2 - 1);
    return aims[index]!;
  };
  return (at) => {
    const index = Math.floor(at);
    const part = at - index;
    const eased = part * part * (3 - 2 * part);
    return aim(index) * (1 - eased) + aim(index + 1) * eased;
  };
}
