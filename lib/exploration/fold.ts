import type { ExplorationActivity } from './records';

/*
 * The rides of some years have a million corners. Each would be an object in the phone's memory, which
 * the interface waits for whenever that is cleaned, and hardly any is looked at outside of the
 * background thread. Folded, an activity reads as before, but its corners are text until somebody asks.
 */

const texts = new WeakMap<object, string>();

/** The JSON of a folded record. A changed copy of one has none: it is whole again. */
export const foldedText = (record: object): string | undefined => texts.get(record);

/** `record` with a field that is read each time anew. */
function withLater<Item extends object>(
  record: Item,
  field: keyof Item,
  read: () => Item[typeof field],
): Item {
  return Object.defineProperty({ ...record }, field, { get: read, enumerable: true });
}

export function foldActivity(activity: ExplorationActivity): ExplorationActivity {
  const text = JSON.stringify(activity);
  const read = () => JSON.parse(text) as ExplorationActivity;
  const { coverage } = activity;
  const land = coverage && withLater(coverage, 'geometry', () => read().coverage!.geometry);
  const folded = withLater({ ...activity, coverage: land }, 'buckets', () => read().buckets);
  texts.set(folded, text);
  return folded;
}
