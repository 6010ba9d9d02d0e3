/*
 * Asks the local database once, on mount, whether an unfinished session exists, and shows a
 * warning if so. Until the answer comes, or when the lookup fails, nothing is drawn.
 */
import { useEffect, useState } from 'react';

import { Notice } from '@/components/ui/Notice';
import { hasUnfinishedSession } from '@/lib/db/sessions';
import { KEPT_RIDE } from '@/lib/recording/keptRide';

/** On the sign-in screen: the ride that waits for its rider. */
export function KeptRideNotice() {
  const [isKept, setKept] = useState(false);
  useEffect(() => {
    // Cleared on unmount, so that a late answer no longer sets state.
    let isOpen = true;
    hasUnfinishedSession().then(
      (found) => isOpen && setKept(found),
      () => undefined,
    );
    return () => {
      isOpen = false;
    };
  }, []);
  return isKept ? <Notice icon="route" tone="warning" text={KEPT_RIDE} /> : null;
}
