import * as Orientation from 'expo-screen-orientation';

import type { ScreenOrientation } from './orientation.types';

export type * from './orientation.types';

const NAMES: Record<Orientation.Orientation, ScreenOrientation> = {
  [Orientation.Orientation.UNKNOWN]: 'unknown',
  [Orientation.Orientation.PORTRAIT_UP]: 'portrait',
  [Orientation.Orientation.PORTRAIT_DOWN]: 'upsideDown',
  [Orientation.Orientation.LANDSCAPE_LEFT]: 'left',
  [Orientation.Orientation.LANDSCAPE_RIGHT]: 'right',
};

export async function getScreenOrientation(): Promise<ScreenOrientation> {
  return NAMES[await Orientation.getOrientationAsync()];
}

/** Reports the position now and each later one, until the returned function is called. */
export function watchScreenOrientation(
  listener: (orientation: ScreenOrientation) => void,
): () => void {
  let isWatching = true;
  const subscription = Orientation.addOrientationChangeListener(({ orientationInfo }) =>
    listener(NAMES[orientationInfo.orientation]),
  );
  getScreenOrientation().then(
    (orientation) => isWatching && listener(orientation),
    () => undefined,
  );
  return () => {
    isWatching = false;
    subscription.remove();
  };
}
