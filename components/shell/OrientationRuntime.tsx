import { usePathname } from 'expo-router';
import { useEffect } from 'react';

import { setOrientationScope, useOrientationState } from '@/lib/orientation/orientation';
import { subscribeAppActivity } from '@/lib/platform/appState';

/** Keeps the orientation store true to the current screen and to how the phone is held. */
export function OrientationRuntime() {
  const path = usePathname();

  useEffect(() => setOrientationScope(path), [path]);

  useEffect(() => {
    let mounted = true;
    let stopWatching: (() => void) | undefined;
    const watch = async () => {
      try {
        const { watchScreenOrientation } = await import('@/lib/orientation/native');
        if (!mounted) return;
        stopWatching?.();
        stopWatching = watchScreenOrientation((screen) => useOrientationState.setState({ screen }));
      } catch (error) {
        if (!mounted) return;
        console.warn('[Ориентация]', error);
        useOrientationState.setState({
          error: 'Ориентация недоступна. Нужна актуальная сборка приложения.',
        });
      }
    };
    void watch();
    const unsubscribe = subscribeAppActivity((activity) => {
      // The system may have dropped the watcher while the app was away.
      if (activity === 'active') void watch();
    });
    return () => {
      mounted = false;
      unsubscribe();
      stopWatching?.();
    };
  }, []);

  return null;
}
