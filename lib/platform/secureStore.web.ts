import type { SecureStorage } from './secureStore.types';

export type * from './secureStore.types';

/** A browser has no place for secrets: here they are as safe as the rider's browser profile. */
const PREFIX = 'velq-secure:';

export const secureStore: SecureStorage = {
  getItem: async (key) => localStorage.getItem(PREFIX + key),
  setItem: async (key, value) => localStorage.setItem(PREFIX + key, value),
  removeItem: async (key) => localStorage.removeItem(PREFIX + key),
};
