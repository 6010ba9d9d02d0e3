import type { StoreApi } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { hasRideAccess } from '@/lib/account/rideAccess';
import { keyValue } from '@/lib/platform/keyValue';
import { takeTurns } from '@/lib/platform/turns';

import { remoteFavorites, sendOperation } from './favoritesApi';
import {
  appendPlaceFavoriteOperation,
  applyPlaceFavoriteOperation,
  parsePlaceFavorites,
  placeFavoritesStorageKey,
  type PlaceFavoriteOperation,
} from './favoritesRecord';
import { canonicalPlaceId, getPlace, placeFavoriteIds } from './placeCatalog';

export interface SavedPlaces {
  /** Compare them by `canonicalPlaceId`: some may be earlier ids. */
  favorites: string[];
  /** Changes that the server doesn't know yet, oldest first. */
  pending: PlaceFavoriteOperation[];
  ownerId: string | null;
  /** The record of this device has been read, whether or not that went well. */
  hydrated: boolean;
  storageReady: boolean;
  storageError: string | null;
  syncError: string | null;
}

export interface SavedPlacesActions {
  /** Follows the account, reads its saved places and has them brought up to date. */
  hydrate: () => Promise<void>;
  /**
   * Saves the place or takes it from the saved ones. With `saved`, it asks for that state whatever
   * holds now, so that a failed tap can be repeated. Fails with a text for the rider.
   */
  toggleFavorite: (placeId: string, saved?: boolean) => Promise<void>;
}

const UNREADABLE = 'Не удалось прочитать сохранённые места на устройстве.';
const NOT_STORED = 'Не удалось сохранить место. Попробуйте ещё раз.';
const NOT_SENT = 'Избранное сохранено на устройстве и будет синхронизировано позже.';

/** The time of one account, from its sign-in to the next change. */
interface Stay {
  readonly id: string;
  readonly isSignedIn: () => boolean;
  reading?: Promise<void>;
  sending?: Promise<void>;
  /** The server's list has arrived: from then on changes are sent at once. */
  merged: boolean;
  /** How many changes the server has taken. */
  confirmed: number;
  /** The number of the newest list that the server has sent: an older one may arrive last. */
  newest: number;
}

export const NO_SAVED_PLACES: SavedPlaces = {
  favorites: [],
  pending: [],
  ownerId: null,
  hydrated: true,
  storageReady: true,
  storageError: null,
  syncError: null,
};

/**
 * An account's saved places: on the device first, with a queue of what the server has yet to learn.
 * The server's list holds; what the queue says comes on top of it.
 */
export function createSavedPlaces(store: Pick<StoreApi<SavedPlaces>, 'getState' | 'setState'>) {
  const { getState, setState } = store;
  /** Every change of the lists and of the record waits for the one before it. */
  const inTurn = takeTurns();
  let stay: Stay | null = null;
  let operations = 0;
  let lists = 0;

  const isCurrent = (candidate: Stay) => candidate === stay && candidate.isSignedIn();

  /** Switches to the saved places of another account, or of nobody. */
  function setPlaceFavoritesAccount(id: string | null): void {
    if (stay ? isCurrent(stay) && stay.id === id : !id) return;
    stay = id ? { id, isSignedIn: whileAccount(id), merged: false, confirmed: 0, newest: 0 } : null;
    setState({ ...NO_SAVED_PLACES, ownerId: id, hydrated: !id, storageReady: !id });
  }

  function followAccount(): Stay | null {
    const identity = getSocialAuthIdentity();
    setPlaceFavoritesAccount(identity && hasRideAccess(identity) ? identity : null);
    return stay;
  }

  /** In turn only. */
  async function keep(
    owner: Stay,
    favorites: string[],
    pending: PlaceFavoriteOperation[],
  ): Promise<void> {
    const record = JSON.stringify({ version: 2, favorites, pending });
    await keyValue.setItem(placeFavoritesStorageKey(owner.id), record);
    if (isCurrent(owner)) setState({ favorites, pending, storageError: null });
  }

  async function read(owner: Stay): Promise<void> {
    try {
      const text = await keyValue.getItem(placeFavoritesStorageKey(owner.id));
      const record = parsePlaceFavorites(text);
      if (!isCurrent(owner)) return;
      setState({
        ...record,
        hydrated: true,
        storageReady: true,
        storageError: null,
        syncError: null,
      });
      void refresh(owner);
    } catch {
      if (!isCurrent(owner)) return;
      setState({
        hydrated: true,
        storageReady: false,
        storageError: `${UNREADABLE} Попробуйте ещё раз.`,
      });
    }
  }

  /** False when the list is older than a change that the server has taken meanwhile. */
  async function takeRemoteList(owner: Stay): Promise<boolean> {
    const { confirmed } = owner;
    const list = (lists += 1);
    const remote = await remoteFavorites(owner.id);
    return inTurn(async () => {
      if (!isCurrent(owner) || list < owner.newest) return true;
      if (owner.confirmed !== confirmed) return false;
      const { pending } = getState();
      await keep(owner, pending.reduce(applyPlaceFavoriteOperation, remote), pending);
      owner.newest = list;
      return true;
    });
  }

  async function refresh(owner: Stay): Promise<void> {
    try {
      while (isCurrent(owner) && !(await takeRemoteList(owner)));
      if (!isCurrent(owner)) return;
      setState({ syncError: null });
      owner.merged = true;
      void send(owner);
    } catch {
      if (isCurrent(owner)) setState({ syncError: NOT_SENT });
    }
  }

  async function sendAll(owner: Stay): Promise<void> {
    for (;;) {
      const [operation] = getState().pending;
      if (!operation) return;
      try {
        await sendOperation(owner.id, operation);
      } catch {
        if (isCurrent(owner)) setState({ syncError: NOT_SENT });
        return;
      }
      await inTurn(async () => {
        if (!isCurrent(owner)) return;
        owner.confirmed += 1;
        const { favorites, pending } = getState();
        // The rider may have changed the same place meanwhile: then a newer operation waits.
        const rest = pending.filter(({ id }) => id !== operation.id);
        if (rest.length < pending.length) await keep(owner, favorites, rest);
        setState({ syncError: null });
      });
      if (!isCurrent(owner)) return;
    }
  }

  function send(owner: Stay): Promise<void> {
    owner.sending ??= sendAll(owner)
      .catch(() => {
        // The device couldn't note what was sent. Sent again, it does no harm.
        if (isCurrent(owner)) setState({ storageError: NOT_STORED });
      })
      .finally(() => {
        owner.sending = undefined;
      });
    return owner.sending;
  }

  async function hydrate(): Promise<void> {
    const owner = followAccount();
    if (!owner) return;
    const { hydrated, storageReady } = getState();
    if (hydrated && storageReady) {
      void refresh(owner);
      return;
    }
    owner.reading ??= read(owner).finally(() => {
      owner.reading = undefined;
    });
    await owner.reading;
  }

  function nextOperationId(pending: readonly PlaceFavoriteOperation[]): string {
    // The queue may hold operations of an earlier run of the app.
    do operations += 1;
    while (pending.some(({ id }) => id === String(operations)));
    return String(operations);
  }

  async function toggleFavorite(placeId: string, saved?: boolean): Promise<void> {
    if (!getPlace(placeId)) return;
    await hydrate();
    const owner = stay;
    if (!owner) throw new Error('Войдите в аккаунт, чтобы сохранять места.');
    if (!getState().storageReady) throw new Error(UNREADABLE);
    await inTurn(async () => {
      if (!isCurrent(owner)) throw new Error('Аккаунт изменился. Попробуйте ещё раз.');
      const canonicalId = canonicalPlaceId(placeId);
      let { favorites, pending } = getState();
      const isSaved = favorites.some((id) => canonicalPlaceId(id) === canonicalId);
      const wanted = saved ?? !isSaved;
      if (wanted === isSaved) return;
      // The place goes under whatever id it was saved.
      for (const id of wanted ? [canonicalId] : placeFavoriteIds(canonicalId)) {
        const operation = { id: nextOperationId(pending), placeId: id, saved: wanted };
        favorites = applyPlaceFavoriteOperation(favorites, operation);
        pending = appendPlaceFavoriteOperation(pending, operation);
      }
      await keep(owner, favorites, pending).catch(() => {
        throw new Error(NOT_STORED);
      });
    });
    if (owner.merged) void send(owner);
  }

  return { hydrate, toggleFavorite, setPlaceFavoritesAccount };
}
