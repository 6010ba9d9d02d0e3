import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';

import { subscribeAppActivity } from '@/lib/platform/appState';
import { getForegroundPermission, requestForegroundPermission } from '@/lib/platform/location';

/**
 * Whether the map may show where the device is. It asks only when the rider wants to see that: the
 * start of a ride has its own, better explained question.
 */
export function useDeviceAllowed() {
  const isFocused = useIsFocused();
  const [isAllowed, setAllowed] = useState(false);

  // Anything may have changed the permission while the map was out of sight.
  useEffect(() => {
    if (!isFocused) return undefined;
    let isShown = true;
    const look = () =>
      getForegroundPermission().then(
        ({ granted }) => isShown && setAllowed(granted),
        () => undefined,
      );
    void look();
    const unsubscribe = subscribeAppActivity((activity) => {
      if (activity === 'active') void look();
    });
    return () => {
      isShown = false;
      unsubscribe();
    };
  }, [isFocused]);

  return {
    // A map that shows the device keeps GPS on, also where nobody sees it.
    isAllowed: isAllowed && isFocused,
    async ask(): Promise<boolean> {
      const granted = await requestForegroundPermission().then(
        (permission) => permission.granted,
        () => false,
      );
      setAllowed(granted);
      return granted;
    },
  };
}
