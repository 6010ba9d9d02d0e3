import { NavigationContext } from 'expo-router/react-navigation';
import { use, useCallback, useSyncExternalStore } from 'react';

/** Whether the page around it is the open one; what lies outside of all pages is always in front. */
export function useIsInFront(): boolean {
  const page = use(NavigationContext);
  const subscribe = useCallback(
    (onChange: () => void) => {
      const stops = [page?.addListener('focus', onChange), page?.addListener('blur', onChange)];
      return () => stops.forEach((stop) => stop?.());
    },
    [page],
  );
  const isInFront = () => page?.isFocused() ?? true;
  return useSyncExternalStore(subscribe, isInFront, isInFront);
}
