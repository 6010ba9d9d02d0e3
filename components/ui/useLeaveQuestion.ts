import { useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useState } from 'react';

import { closeOnBack, leavePage } from '@/lib/platform/backButton';
import { useIsInFront } from '@/lib/platform/useIsInFront';

/** Has something asked before the page is left, also by the browser's own back button. */
export function useLeaveQuestion(isNeeded: boolean, ask: (leave: () => void) => void): void {
  const navigation = useNavigation();
  const isInFront = useIsInFront();
  const [isLeaving, setLeaving] = useState(false);
  const isAsked = isNeeded && !isLeaving;
  usePreventRemove(isAsked, ({ data: { action } }) => ask(() => navigation.dispatch(action)));
  const goBack = useEffectEvent(() => {
    if (navigation.canGoBack()) navigation.goBack();
    else ask(() => setLeaving(true));
  });
  useEffect(
    () => (isAsked && isInFront ? closeOnBack(() => goBack()) : undefined),
    [isAsked, isInFront],
  );
  useEffect(() => {
    if (isLeaving) leavePage();
  }, [isLeaving]);
}
