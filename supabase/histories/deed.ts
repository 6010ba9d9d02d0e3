import type { Rider, Words, World } from './world';

/** What one rider does, maybe to another one. */
export interface Deed {
  /** Whether a phone would offer it at all. */
  fits?(world: World, a: Rider, b: Rider): boolean;
  /** Whether the backend is to carry it out. */
  may(world: World, a: Rider, b: Rider): boolean;
  do(world: World, a: Rider, b: Rider, step: number): Promise<unknown>;
  /** What is so afterwards. */
  then(world: World, a: Rider, b: Rider, step: number): void;
}

export type Deeds = Readonly<Record<string, Deed>>;

export const owned = (world: World, rider: Rider, values: object = {}) => ({
  ...values,
  p_expected_owner: world.ids[rider],
});

export function say(world: World, by: Rider | null, of: Words['of'], step: number): Words {
  const text = of === 'meeting' || of === 'trip meeting' ? `[${step}]` : `<${step}>`;
  const words: Words = { id: world.id(step), text, of, by, told: new Set(), dealt: new Set() };
  world.words.push(words);
  return words;
}

/** These words are gone for all. */
export function forget(world: World, which: (words: Words) => boolean): void {
  for (const words of world.words) if (which(words)) words.of = 'nothing';
}
