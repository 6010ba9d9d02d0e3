import { listOf } from '@/lib/backend/record';

import { recordScreenError } from './screenError';

const itemsOf = listOf((item) => item);

/**
 * As `listOf`, for what many riders have written: one item that can't be read is left out and noted, and
 * hides none of the others.
 */
export function readableOf<Item>(parse: (item: unknown) => Item): (value: unknown) => Item[] {
  return (value) =>
    itemsOf(value).flatMap((item) => {
      try {
        return [parse(item)];
      } catch (error) {
        void recordScreenError(error);
        return [];
      }
    });
}
