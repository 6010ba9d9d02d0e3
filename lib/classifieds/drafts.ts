import { isUuid } from '@/lib/backend/uuid';
import { wallTime } from '@/lib/platform/clock';
import { deletePath, documentDirectory } from '@/lib/platform/files';
import { preparedDatabase } from '@/lib/platform/preparedDatabase';
import { takeTurns } from '@/lib/platform/turns';

import type { Listing } from './listing';

/*
 * What riders write stays on this device until it is published, and survives signing out. Each
 * draft is a row, and a folder for the photos that the server doesn't have yet.
 */

const LOCAL_PHOTO = 'draft-photo:';

export const isPhotoName = (name: string) => /^[0-9a-f-]{36}\.jpg$/i.test(name);

const ownerDirectory = (owner: string) => `${documentDirectory}classifieds/${owner}/`;

export function draftPhotoDirectory(owner: string, id: string): string {
  if (!isUuid(owner) || !isUuid(id)) throw new Error('Неверный идентификатор черновика');
  return `${ownerDirectory(owner)}${id}/`;
}

/** Photos go by their names: the system may give the app's folder another address. */
function encode(listing: Listing): string {
  const folder = draftPhotoDirectory(listing.ownerId, listing.id);
  const photos = listing.photos.map((photo) => {
    if (!photo.startsWith('file:')) return photo;
    const name = photo.slice(photo.lastIndexOf('/') + 1);
    if (photo !== folder + name || !isPhotoName(name)) {
      throw new Error('Фото не принадлежит этому черновику');
    }
    return LOCAL_PHOTO + name;
  });
  return JSON.stringify({ ...listing, hasDraft: true, photos });
}

function decode(payload: string): Listing {
  const listing = JSON.parse(payload) as Listing;
  const folder = draftPhotoDirectory(listing.ownerId, listing.id);
  const photos = listing.photos.map((photo) => {
    if (!photo.startsWith(LOCAL_PHOTO)) return photo;
    const name = photo.slice(LOCAL_PHOTO.length);
    if (!isPhotoName(name)) throw new Error('Некорректное имя фотографии');
    return folder + name;
  });
  return { ...listing, photos };
}

const open = preparedDatabase('velq-classifieds', (database) =>
  database.execAsync(`
    PRAGMA journal_mode = WAL;
    CREATE TABLE IF NOT EXISTS drafts (
      owner TEXT NOT NULL, id TEXT NOT NULL, payload TEXT NOT NULL, updated INTEGER NOT NULL,
      PRIMARY KEY (owner, id)
    )`),
);

/** Everything in the order of the calls, so that the last version asked for is the one that stays. */
const inTurn = takeTurns();

async function payloadOf(owner: string, id: string): Promise<string | undefined> {
  const row = await (
    await open()
  ).getFirstAsync<{ payload: string }>('SELECT payload FROM drafts WHERE owner = ? AND id = ?', [
    owner,
    id,
  ]);
  return row?.payload;
}

export function hasLocalDraft(owner: string): Promise<boolean> {
  return inTurn(async () => {
    const database = await open();
    return !!(await database.getFirstAsync('SELECT 1 FROM drafts WHERE owner = ?', [owner]));
  });
}

/** The latest first. */
export function listDrafts(owner: string): Promise<Listing[]> {
  return inTurn(async () => {
    const database = await open();
    const rows = await database.getAllAsync<{ payload: string }>(
      'SELECT payload FROM drafts WHERE owner = ? ORDER BY updated DESC, rowid DESC',
      [owner],
    );
    return rows.map(({ payload }) => decode(payload));
  });
}

export function readDraft(owner: string, id: string): Promise<Listing | null> {
  return inTurn(async () => {
    const payload = await payloadOf(owner, id);
    return payload === undefined ? null : decode(payload);
  });
}

function localPhotos(payload: string): string[] {
  return decode(payload).photos.filter((photo) => photo.startsWith('file:'));
}

/** Also deletes the photos that the draft no longer shows. */
export async function saveDraft(listing: Listing): Promise<void> {
  const payload = encode(listing);
  await inTurn(async () => {
    const { ownerId, id } = listing;
    const earlier = await payloadOf(ownerId, id);
    await (
      await open()
    ).runAsync(
      `INSERT INTO drafts (owner, id, payload, updated) VALUES (?, ?, ?, ?)
       ON CONFLICT (owner, id) DO UPDATE SET payload = excluded.payload, updated = excluded.updated`,
      [ownerId, id, payload, wallTime()],
    );
    if (earlier === undefined) return;
    try {
      const dropped = localPhotos(earlier).filter((photo) => !listing.photos.includes(photo));
      await Promise.allSettled(dropped.map(deletePath));
    } catch {
      // An unreadable earlier version has been replaced; its photos go with the draft.
    }
  });
}

/** Given the version that was published, a draft that has changed since stays. */
export async function removeDraft(owner: string, id: string, expected?: Listing): Promise<void> {
  const folder = draftPhotoDirectory(owner, id);
  const payload = expected && encode(expected);
  await inTurn(async () => {
    const stored = await payloadOf(owner, id);
    if (payload !== undefined && stored !== undefined && stored !== payload) return;
    const database = await open();
    await database.runAsync('DELETE FROM drafts WHERE owner = ? AND id = ?', [owner, id]);
    await deletePath(folder);
  });
}

/** Deletes the account's unfinished listings and their photos from this device. */
export async function purgeClassifiedsDrafts(owner: string): Promise<void> {
  if (!isUuid(owner)) throw new Error('Неверный идентификатор владельца');
  await inTurn(async () => {
    const database = await open();
    await database.runAsync('DELETE FROM drafts WHERE owner = ?', [owner]);
    await deletePath(ownerDirectory(owner));
  });
}
