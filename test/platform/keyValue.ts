/*
 * A key-value store on one map, shared by the async and the sync methods, so that each sees at
 * once what the other wrote. A missing key reads as null, while a stored empty string comes back
 * as it is.
 */
import type { KeyValueStore } from '@/lib/platform/keyValue';
import { onDevice } from '@/test/device';

const values = onDevice('keyValue', () => new Map<string, string>());

export const keyValue: KeyValueStore = {
  getItem: async (key) => values().get(key) ?? null,
  setItem: async (key, value) => void values().set(key, value),
  removeItem: async (key) => void values().delete(key),
  getAllKeys: async () => [...values().keys()],
  getItemSync: (key) => values().get(key) ?? null,
  setItemSync: (key, value) => void values().set(key, value),
  removeItemSync: (key) => void values().delete(key),
};
