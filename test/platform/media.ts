import type { MediaSource, PickedMedia } from '@/lib/platform/media';
import { inProcess } from '@/test/device';

const state = inProcess('media', () => ({
  /** A promise is a picker that stays open. */
  picked: [] as PickedMedia[] | Promise<PickedMedia[]>,
  /** By the camera, while the app was ended behind it. */
  taken: [] as PickedMedia[],
  camera: true,
}));

export async function requestCameraPermission(): Promise<boolean> {
  return state().camera;
}

export async function pickMedia(source: MediaSource): Promise<PickedMedia[]> {
  return typeof source === 'object' ? state().taken : state().picked;
}

/** What the rider picks next, and whether the app may use the camera. */
export function setMedia(changes: Partial<ReturnType<typeof state>>): void {
  Object.assign(state(), changes);
}
