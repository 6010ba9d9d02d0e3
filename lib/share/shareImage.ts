import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { cacheDirectory, deletePath, listFiles, writeBase64 } from '@/lib/platform/files';
import { canShareFiles, shareFile } from '@/lib/platform/share';

import { shareFailure, shareTimeout } from './shareFailure';

const FOLDER = `${cacheDirectory}ride-share/`;
/** The app that received a picture may still be reading it. */
const KEPT_MS = 86_400_000;
const PNG_PREFIX = 'data:image/png;base64,';
/** The first bytes of every PNG. */
const PNG_START = 'iVBORw0KGgo';

/** A picture in Base64 as a data URI; fails when it is no PNG. */
export function pngDataUri(picture: string): string {
  const base64 = picture.startsWith(PNG_PREFIX) ? picture.slice(PNG_PREFIX.length) : picture;
  if (!base64.startsWith(PNG_START) || /[^A-Za-z0-9+/=\s]/.test(base64)) {
    throw shareFailure('Не удалось получить изображение карты. Попробуйте ещё раз.');
  }
  return PNG_PREFIX + base64;
}

async function deleteOldPictures(): Promise<void> {
  for (const { uri, name, modifiedAtMs } of await listFiles(FOLDER)) {
    const isOld = modifiedAtMs !== null && wallTime() - modifiedAtMs > KEPT_MS;
    // What can't be deleted now goes with a later picture.
    if (name.endsWith('.png') && isOld) await deletePath(uri).catch(() => {});
  }
}

/** Hands the picture to the system's share sheet, unless nobody wants that any more. */
export async function shareRidePng(picture: string, isCurrent: () => boolean): Promise<void> {
  if (!isCurrent()) return;
  const canShare = await shareTimeout(
    canShareFiles(),
    'Меню отправки не ответило. Попробуйте ещё раз.',
  );
  if (!canShare) throw shareFailure('Отправка изображений недоступна на этом устройстве.');
  if (!isCurrent()) return;
  await deleteOldPictures();
  const uri = `${FOLDER}velq-ride-${randomUuid()}.png`;
  await writeBase64(uri, pngDataUri(picture).slice(PNG_PREFIX.length));
  if (!isCurrent()) return deletePath(uri);
  await shareFile(uri, {
    mimeType: 'image/png',
    typeIdentifier: 'public.png',
    title: 'Поделиться заездом',
  });
}

/** The pictures show where somebody rode; nobody can tell whose they are. */
export function deleteSharedPictures(): Promise<void> {
  return deletePath(FOLDER);
}
