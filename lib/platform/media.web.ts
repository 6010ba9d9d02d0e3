import { pickFiles } from './images';
import type { MediaSource, PickedMedia } from './media.types';

export type * from './media.types';

const MOST_FILES = 10;

/** The browser asks by itself. */
export async function requestCameraPermission(): Promise<boolean> {
  return true;
}

/** Photos and videos that the rider picks, up to ten, or one that they take; none when they leave. */
export async function pickMedia(source: MediaSource): Promise<PickedMedia[]> {
  if (typeof source === 'object') return [];
  const files = await pickFiles('image/*,video/*', source);
  return Promise.all(files.slice(0, MOST_FILES).map(describe));
}

async function describe(file: File): Promise<PickedMedia> {
  const uri = URL.createObjectURL(file);
  const mime = file.type || null;
  if (file.type.startsWith('video/')) {
    return { uri, kind: 'video', mime, ...(await measureVideo(uri)) };
  }
  const width = await createImageBitmap(file).then(
    (image) => image.width,
    () => 0,
  );
  return { uri, kind: 'image', mime, width, durationMs: 0 };
}

function measureVideo(uri: string): Promise<{ width: number; durationMs: number }> {
  const video = document.createElement('video');
  video.preload = 'metadata';
  return new Promise((resolve) => {
    video.onloadedmetadata = () => {
      const { videoWidth: width, duration } = video;
      resolve({ width, durationMs: Number.isFinite(duration) ? duration * 1000 : 0 });
    };
    video.onerror = () => resolve({ width: 0, durationMs: 0 });
    video.src = uri;
  });
}
