import { useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';

import { closeOnBack } from '@/lib/platform/backButton';

/** Has something asked before the page is left, also by the browser's own back button. */
export function useLeaveQuestion(isNeeded: boolean, ask: (leave: () => void) => void): void {
  const navigation = useNavigation();
  usePreventRemove(isNeeded, ({ data: { action } }) => ask(() => navigation.dispatch(action)));
  const goBack = useEffectEvent(() => navigation.goBack());
  useEffect(() => (isNeeded ? closeOnBack(() => goBack()) : undefined), [isNeeded]);
}
