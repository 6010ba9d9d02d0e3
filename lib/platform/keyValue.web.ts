import type { KeyValueStore } from './keyValue.types';

export type * from './keyValue.types';

/** Other scripts of the same address may use the storage too. */
const PREFIX = 'velq:';

function keys(): string[] {
  return Object.keys(localStorage)
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => key.slice(PREFIX.length));
}

const getItemSync = (key: string) => localStorage.getItem(PREFIX + key);
const setItemSync = (key: string, value: string) => localStorage.setItem(PREFIX + key, value);
const removeItemSync = (key: string) => localStorage.removeItem(PREFIX + key);

export const keyValue: KeyValueStore = {
  getItem: async (key) => getItemSync(key),
  setItem: async (key, value) => setItemSync(key, value),
  removeItem: async (key) => removeItemSync(key),
  getAllKeys: async () => keys(),
  getItemSync,
  setItemSync,
  removeItemSync,
};
