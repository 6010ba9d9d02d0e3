import { create } from 'zustand';

import type { ScreenOrientation } from '@/lib/platform/orientation';

/** Free rotation, or a lock to how the screen stood when the rider locked it. */
export type OrientationMode = 'auto' | 'portrait' | 'left' | 'right';

export interface OrientationState {
  mode: OrientationMode;
  /** How the screen is shown now. */
  screen: ScreenOrientation | 'unknown';
  /** The rider's last press of the lock is being carried out. */
  busy: boolean;
  error: string | null;
  /** The path of the screen that the mode belongs to. */
  scope: string;
  /** Grows with the scope, so that an answer for the screen before is dropped. */
  revision: number;
}

export const useOrientationState = create<OrientationState>()(() => ({
  mode: 'auto',
  screen: 'unknown',
  busy: false,
  error: null,
  scope: '',
  revision: 0,
}));

const MAP_PATHS = new Set(['/map', '/go', '/recording/active', '/recording/group']);

/** Only screens around a map may be turned; all others stay upright. */
export function supportsMapOrientation(path: string): boolean {
  return MAP_PATHS.has(path) || path.startsWith('/recording/invitation/');
}

/** A lock holds from one map screen to the next and ends on any other screen. */
export function setOrientationScope(path: string): void {
  useOrientationState.setState((state) =>
    path === state.scope
      ? state
      : {
          scope: path,
          revision: state.revision + 1,
          busy: false,
          error: null,
          mode: supportsMapOrientation(path) ? state.mode : 'auto',
        },
  );
}

const STACK_ORIENTATION = {
  auto: 'default',
  portrait: 'portrait_up',
  left: 'landscape_left',
  right: 'landscape_right',
} as const;

/** What the navigation stack asks of the system for one of its routes. */
export function stackOrientation(
  routeName: string,
  focusedTab: string | undefined,
  mode: OrientationMode,
): (typeof STACK_ORIENTATION)[OrientationMode] {
  const path = routeName === '(tabs)' ? `/${focusedTab ?? 'events'}` : `/${routeName}`;
  return supportsMapOrientation(path) ? STACK_ORIENTATION[mode] : 'portrait_up';
}
