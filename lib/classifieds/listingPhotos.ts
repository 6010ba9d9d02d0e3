import { supabase } from '@/lib/backend/client';
import { errorMessage } from '@/lib/backend/errorMessage';
import { SUPABASE_URL } from '@/lib/config/settings';
import { sanitizeJpeg } from '@/lib/photos/sanitizeJpeg';
import { fileSize, readBytes } from '@/lib/platform/files';

import { apiError, isAccessDenied, type BoardAccount } from './classifiedsAccess';
import { isPhotoName } from './drafts';
import type { Listing } from './listing';

/*
 * Photos of published listings can be seen for ten minutes through links that the server signs.
 * Their paths are "<owner>/<listing>/<photo>.jpg", with the names that the files had in the draft.
 */

const BUCKET = 'classified-photos';
const LINK_SECONDS = 600;
const MAX_BYTES = 5_242_880;
const PATHS_AT_ONCE = 100;
const COVERS_AT_ONCE = 4;
const COVER = { width: 320, height: 320, resize: 'cover', quality: 75 } as const;
const SIGN_PREFIX = `${SUPABASE_URL}/storage/v1/object/sign/${BUCKET}/`;

/** The links that are known, by path. */
export type PhotoLinks = Map<string, string>;
/** Answers the links, with those of an earlier call that it was given. */
export type SignPhotos = (
  paths: readonly string[],
  account: BoardAccount,
  links?: PhotoLinks,
) => Promise<PhotoLinks>;

const bucket = () => supabase.storage.from(BUCKET);

/** Shows nothing, but keeps the path of a photo that can't be signed now. */
export const unsignedLink = (path: string) => SIGN_PREFIX + path;

function pathOf(photo: string): string | undefined {
  return photo.startsWith(SIGN_PREFIX) ? photo.slice(SIGN_PREFIX.length).split('?')[0] : undefined;
}

function* groupsOf(paths: readonly string[], links: PhotoLinks, size: number) {
  const missing = [...new Set(paths)].filter((path) => !links.has(path));
  for (let start = 0; start < missing.length; start += size) {
    yield missing.slice(start, start + size);
  }
}

/** In full size, for a single listing and for the editor. */
export const signedPhotos: SignPhotos = async (paths, account, links = new Map()) => {
  for (const group of groupsOf(paths, links, PATHS_AT_ONCE)) {
    account.check();
    const { data, error } = await bucket().createSignedUrls(group, LINK_SECONDS);
    account.check();
    if (error) throw apiError(error);
    for (const { path, signedUrl, error: refusal } of data) {
      const failure = refusal ? apiError({ message: refusal }) : null;
      if (isAccessDenied(failure)) throw failure;
      if (!failure && path && signedUrl) links.set(path, signedUrl);
    }
  }
  return links;
};

function isMissing(error: unknown): boolean {
  const { status, statusCode } = error as { status?: unknown; statusCode?: unknown };
  return (
    String(status) === '404' ||
    String(statusCode) === '404' ||
    /object not found|nosuchkey/i.test(errorMessage(error))
  );
}

/** Small and square, for the cards of a list. */
export const signedCovers: SignPhotos = async (paths, account, links = new Map()) => {
  const sign = async (path: string, isRepeated = false): Promise<void> => {
    const { data, error } = await bucket().createSignedUrl(path, LINK_SECONDS, {
      transform: COVER,
    });
    account.check();
    if (data) links.set(path, data.signedUrl);
    else if (isAccessDenied(apiError(error))) throw apiError(error);
    else if (!isMissing(error)) {
      if (isRepeated) throw apiError(error);
      // Without this, one lost answer would take away the whole list.
      await sign(path, true);
    }
  };
  for (const group of groupsOf(paths, links, COVERS_AT_ONCE)) {
    account.check();
    const ends = await Promise.allSettled(group.map((path) => sign(path)));
    for (const end of ends) if (end.status === 'rejected') throw end.reason;
  }
  return links;
};

/** The listing with fresh links; photos that are still on this device stay as they are. */
export async function withFreshLinks(listing: Listing, account: BoardAccount): Promise<Listing> {
  const paths = listing.photos.flatMap((photo) => pathOf(photo) ?? []);
  const links = await signedPhotos(paths, account);
  const photos = listing.photos.map((photo) => links.get(pathOf(photo) ?? '') ?? photo);
  return { ...listing, photos };
}

/** Paths of photos of which the server has said that they are there. */
const arrived = new Set<string>();

/**
 * Brings a photo to the server and answers its path. An earlier attempt may have got as far: the
 * same photo always has the same name, and what is there is never sent again.
 */
export async function uploadPhoto(
  photo: string,
  { ownerId, id }: Listing,
  account: BoardAccount,
): Promise<string> {
  const folder = `${ownerId}/${id}/`;
  const known = pathOf(photo);
  if (known?.startsWith(folder) && isPhotoName(known.slice(folder.length))) return known;

  const name = photo.slice(photo.lastIndexOf('/') + 1);
  const path = folder + name;
  if (!photo.startsWith('file://') || !photo.endsWith(`/${path}`) || !isPhotoName(name)) {
    throw new Error('Выберите фото повторно');
  }
  if (arrived.has(path)) return path;
  const bytes = sanitizeJpeg(await readBytes(photo, 0, await fileSize(photo)));
  if (bytes.length > MAX_BYTES) throw new Error('Слишком большой файл фотографии');
  account.check();
  const { error } = await bucket().upload(path, bytes, {
    contentType: 'image/jpeg',
    upsert: false,
  });
  account.check();
  if (error && !/already exists|duplicate|ResourceAlreadyExists/i.test(error.message)) {
    throw apiError(error);
  }
  arrived.add(path);
  return path;
}
