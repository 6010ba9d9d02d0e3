/*
 * Reports wheel turns over a view in the browser, with the pointer's place measured from the
 * view's top left corner.
 */
import type { View } from 'react-native';

import type { WheelTurn } from './wheel.types';

/** Keeps the turn from the page, which would scroll or grow. */
export function watchWheel(view: View | null, onTurn: (turn: WheelTurn) => void): () => void {
  const element = view as unknown as HTMLElement | null;
  const turn = (event: WheelEvent) => {
    event.preventDefault();
    const { left, top } = element!.getBoundingClientRect();
    onTurn({ deltaY: event.deltaY, x: event.clientX - left, y: event.clientY - top });
  };
  // In a passive listener preventDefault has no effect, and the page would move along.
  element?.addEventListener('wheel', turn, { passive: false });
  return () => element?.removeEventListener('wheel', turn);
}
