/*
 * Where the backend client keeps its session. The client drops a session by itself when a refresh
 * is refused; the rider's offline data must outlive that, so the owner's name stays behind in a
 * recovery marker. Only an explicit sign-out empties the place.
 */

import { LEGACY_SUPABASE_URL, SUPABASE_PROJECT_REF } from '@/lib/config/settings';

import { isRecord, type Fields } from './record';
import { endOnPhone } from './sessionEnd';
import { isUuid } from './uuid';

export interface AsyncStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

export const SUPABASE_SESSION_STORAGE_KEY = `sb-${SUPABASE_PROJECT_REF}-auth-token`;

interface SessionStorageOptions {
  sessionKey?: string;
  /** The backend of sessions that were stored without an address. */
  legacyBackendUrl?: string;
}

export interface BackendSessionStorage {
  /** What the backend client reads and writes. */
  adapter: AsyncStorage;
  /** The stored session comes from another backend and waits for its refresh. */
  isMigrationPending(): boolean;
  /** The session was refused; its owner has to sign in again. */
  isReauthenticationRequired(): boolean;
  /** The device's data still has an owner who may come back. */
  shouldPreserveOfflineData(): boolean;
  /** Runs a sign-out that really empties the storage. */
  withExplicitSignOut<Result>(action: () => Promise<Result>): Promise<Result>;
}

interface StoredSession extends Fields {
  access_token: string;
  refresh_token: string;
  expires_at: number;
}

function parseObject(raw: string | null): Fields | null {
  if (raw === null) return null;
  try {
    const value: unknown = JSON.parse(raw);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

function uuidOrNull(value: unknown): string | null {
  return isUuid(value) ? value : null;
}

function readSession(raw: string | null): StoredSession | null {
  const value = parseObject(raw);
  const complete =
    typeof value?.access_token === 'string' &&
    typeof value.refresh_token === 'string' &&
    typeof value.expires_at === 'number';
  return complete ? (value as StoredSession) : null;
}

function sessionOwner(session: StoredSession): string | null {
  return isRecord(session.user) ? uuidOrNull(session.user.id) : null;
}

function recoveryOwner(raw: string | null): string | null {
  const marker = parseObject(raw)?._velqMigrationRecovery;
  return isRecord(marker) && marker.version === 1 ? uuidOrNull(marker.ownerId) : null;
}

function recoveryMarker(ownerId: string): string {
  return JSON.stringify({ _velqMigrationRecovery: { version: 1, ownerId } });
}

/** Whose session lies in the storage, read before the backend client has answered. */
export function getStoredSessionOwner(raw: string | null): string | null {
  const session = readSession(raw);
  return session && !recoveryOwner(raw) ? sessionOwner(session) : null;
}

export function createBackendSessionStorage(
  storage: AsyncStorage,
  backendUrl: string,
  {
    sessionKey = SUPABASE_SESSION_STORAGE_KEY,
    legacyBackendUrl = LEGACY_SUPABASE_URL,
  }: SessionStorageOptions = {},
): BackendSessionStorage {
  const configuredBackend = backendUrl.replace(/\/+$/, '');
  let migrationPending = false;
  let touched = false;
  let explicitSignOuts = 0;
  let current: { accessToken: string; backend: string; owner: string | null } | null = null;
  let recovery: string | null = null;

  function remember(session: StoredSession, backend: string): void {
    touched = true;
    current = { accessToken: session.access_token, backend, owner: sessionOwner(session) };
    migrationPending = backend !== configuredBackend;
    recovery = null;
  }

  function forget(nextRecovery: string | null): void {
    touched = true;
    current = null;
    migrationPending = false;
    recovery = nextRecovery;
  }

  const adapter: AsyncStorage = {
    async getItem(key) {
      const raw = await storage.getItem(key);
      if (key !== sessionKey) return raw;
      const session = readSession(raw);
      if (!session) {
        forget(recoveryOwner(raw));
        return recovery === null ? raw : null;
      }
      const tag = session._velqBackendUrl;
      remember(session, typeof tag === 'string' ? tag : legacyBackendUrl);
      // The expired copy makes the client trade the other backend's tokens for its own first.
      if (migrationPending) return JSON.stringify({ ...session, expires_at: 1, expires_in: 0 });
      const end = endOnPhone(session.access_token);
      return end === null ? raw : JSON.stringify({ ...session, expires_at: end });
    },

    async setItem(key, value) {
      const session = key === sessionKey ? readSession(value) : null;
      if (!session) return storage.setItem(key, value);
      // The client also saves a session again without a refresh; its backend stays the same then.
      const backend =
        current?.accessToken === session.access_token ? current.backend : configuredBackend;
      await storage.setItem(key, JSON.stringify({ ...session, _velqBackendUrl: backend }));
      remember(session, backend);
    },

    async removeItem(key) {
      const owner = recovery ?? current?.owner ?? null;
      if (key !== sessionKey) return storage.removeItem(key);
      if (explicitSignOuts > 0 || owner === null) {
        await storage.removeItem(key);
        forget(null);
      } else {
        await storage.setItem(key, recoveryMarker(owner));
        forget(owner);
      }
    },
  };

  return {
    adapter,
    isMigrationPending: () => explicitSignOuts === 0 && migrationPending,
    isReauthenticationRequired: () => explicitSignOuts === 0 && recovery !== null,
    shouldPreserveOfflineData: () => !touched || recovery !== null || Boolean(current?.owner),
    async withExplicitSignOut(action) {
      explicitSignOuts += 1;
      try {
        return await action();
      } finally {
        explicitSignOuts -= 1;
      }
    },
  };
}
