import { useEffect, useState } from 'react';
import type { StoreApi } from 'zustand';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';

/**
 * The state of a store that changes every second, standing still while the app is in the background.
 * Android draws nothing then, but keeps each change of a screen for later: those of a long ride with a
 * dark screen would fill the memory and hold the app up when the rider comes back.
 */
export function useDrawnState<State>(
  store: Pick<StoreApi<State>, 'getState' | 'subscribe'>,
): State {
  const [state, setState] = useState(() => store.getState());
  useEffect(() => {
    const draw = () => {
      if (getAppActivity() === 'active') setState(() => store.getState());
    };
    draw();
    const stops = [store.subscribe(draw), subscribeAppActivity(draw)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [store]);
  return state;
}
