import type { ScreenOrientation } from './orientation.types';

export type * from './orientation.types';

/** The shape of the window counts: the screen behind it may lie the other way. */
const portrait = window.matchMedia('(orientation: portrait)');

function orientationNow(): ScreenOrientation {
  if (portrait.matches) return 'portrait';
  return window.screen.orientation?.type === 'landscape-secondary' ? 'right' : 'left';
}

export async function getScreenOrientation(): Promise<ScreenOrientation> {
  return orientationNow();
}

/** Reports the position now and each later one, until the returned function is called. */
export function watchScreenOrientation(
  listener: (orientation: ScreenOrientation) => void,
): () => void {
  const report = () => listener(orientationNow());
  report();
  portrait.addEventListener('change', report);
  return () => portrait.removeEventListener('change', report);
}
