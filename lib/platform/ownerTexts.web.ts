import { keyValue } from '@/lib/platform/keyValue';

import type { OwnerTexts } from './ownerTexts.types';

export type * from './ownerTexts.types';

/** The browser's databases answer later, so that the texts lie beside the settings. */
export function ownerTexts(database: string, table: string): OwnerTexts {
  const keyOf = (owner: string) => `${database}:${table}:${owner}`;
  return {
    read: (owner) => keyValue.getItemSync(keyOf(owner)),
    write: (owner, text) => keyValue.setItemSync(keyOf(owner), text),
    remove: (owner) => keyValue.removeItemSync(keyOf(owner)),
  };
}
