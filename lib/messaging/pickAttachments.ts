import { captureAccount } from '@/lib/account/accountGuard';
import { encodeJpeg, measureImage } from '@/lib/platform/images';
import { pickMedia, type MediaSource, type PickedMedia } from '@/lib/platform/media';

import { persistMedia, removeLocalMedia } from './localMedia';
import { MEDIA_LIMITS } from './messagePayload';
import type { MediaFile } from './outbox';

const WIDEST_PHOTO = 2560;
const PHOTO_QUALITY = 0.85;
const LONGEST_VIDEO_MS = 120_000;

async function persistPhoto(owner: string, { uri, width }: PickedMedia): Promise<MediaFile> {
  const pixels = width || (await measureImage(uri)).width;
  const size = pixels > WIDEST_PHOTO ? { width: WIDEST_PHOTO } : {};
  const photo = await encodeJpeg(uri, size, PHOTO_QUALITY);
  return persistMedia(owner, photo.uri, 'image', 'image/jpeg');
}

async function persistVideo(owner: string, video: PickedMedia): Promise<MediaFile> {
  if (video.durationMs > LONGEST_VIDEO_MS) {
    throw new Error('Видео должно быть не длиннее 2 минут.');
  }
  const isQuickTime = /\.mov(\?.*)?$/i.test(video.uri);
  const mime = video.mime ?? (isQuickTime ? 'video/quicktime' : 'video/mp4');
  return persistMedia(owner, video.uri, 'video', mime);
}

/**
 * Photos and videos that the rider picks, as copies that a message can carry. None when the rider
 * leaves without any. Either all of them are ready, or it fails and nothing remains. `onPicked` tells
 * that the rider has chosen: making the copies may take a while.
 */
export async function pickAttachments(
  owner: string,
  source: MediaSource,
  onPicked?: () => void,
): Promise<MediaFile[]> {
  const account = captureAccount(owner);
  const picked = await pickMedia(source);
  if (picked.length > 0) onPicked?.();
  const files: MediaFile[] = [];
  try {
    for (const media of picked) {
      account.assertCurrent();
      const persist = media.kind === 'video' ? persistVideo : persistPhoto;
      files.push(await persist(owner, media));
    }
    const bytes = files.reduce((sum, file) => sum + file.bytes, 0);
    if (bytes > MEDIA_LIMITS.album) throw new Error('Вложения не должны превышать 200 МБ.');
    account.assertCurrent();
    return files;
  } catch (error) {
    await removeLocalMedia(owner, files);
    throw error;
  }
}
