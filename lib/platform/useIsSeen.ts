import { useIsFocused } from 'expo-router/react-navigation';
import { useSyncExternalStore } from 'react';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';

/** Whether the rider looks at the screen that asks: it is the open one, and the app is in front. */
export function useIsSeen(): boolean {
  const activity = useSyncExternalStore(subscribeAppActivity, getAppActivity, getAppActivity);
  return useIsFocused() && activity === 'active';
}
