import type { SecureStorage } from '@/lib/platform/secureStore';
import { onDevice } from '@/test/device';

const values = onDevice('secureStore', () => new Map<string, string>());

/** The phone refuses all other keys. */
function valid(key: string): string {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`The secure store takes no key like "${key}"`);
  return key;
}

export const secureStore: SecureStorage = {
  getItem: async (key) => values().get(valid(key)) ?? null,
  setItem: async (key, value) => void values().set(valid(key), value),
  removeItem: async (key) => void values().delete(valid(key)),
};

/** For tests that ask what is left behind. */
export function secureKeys(): string[] {
  return [...values().keys()];
}
