/**
 * Secrets and the cached account. Keys consist of letters, digits, ".", "-" and "_"; Android
 * encrypts and stores values of any length.
 */
export interface SecureStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}
