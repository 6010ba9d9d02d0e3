import type { SecureStorage } from '@/lib/platform/secureStore';
import { onDevice } from '@/test/device';

const values = onDevice('secureStore', () => new Map<string, string>());

export const secureStore: SecureStorage = {
  getItem: async (key) => values().get(key) ?? null,
  setItem: async (key, value) => void values().set(key, value),
  removeItem: async (key) => void values().delete(key),
};

/** For tests that ask what is left behind. */
export function secureKeys(): string[] {
  return [...values().keys()];
}
