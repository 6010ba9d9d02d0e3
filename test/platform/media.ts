import type { MediaSource, PickedMedia } from '@/lib/platform/media';
import { inProcess } from '@/test/device';

const state = inProcess('media', () => ({
  picked: [] as PickedMedia[],
  interrupted: [] as PickedMedia[],
  camera: true,
}));

export async function requestCameraPermission(): Promise<boolean> {
  return state().camera;
}

export async function pickMedia(source: MediaSource): Promise<PickedMedia[]> {
  return source === 'interrupted' ? state().interrupted.splice(0) : state().picked;
}

/** What the rider picks next, and whether the app may use the camera. */
export function setMedia(changes: Partial<ReturnType<typeof state>>): void {
  Object.assign(state(), changes);
}
