import type { View } from 'react-native';

import type { WheelTurn } from './wheel.types';

/** A phone has no wheel. */
export function watchWheel(_view: View | null, _onTurn: (turn: WheelTurn) => void): () => void {
  return () => {};
}
