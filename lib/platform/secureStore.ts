import * as SecureStore from 'expo-secure-store';

import type { SecureStorage } from './secureStore.types';

export type * from './secureStore.types';

export const secureStore: SecureStorage = {
  getItem: (key) => SecureStore.getItemAsync(key),
  setItem: (key, value) => SecureStore.setItemAsync(key, value),
  removeItem: (key) => SecureStore.deleteItemAsync(key),
};
