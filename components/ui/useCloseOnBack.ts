import { useEffect, useEffectEvent } from 'react';

import { closeOnBack } from '@/lib/platform/backButton';

/** Going back closes what lies over the page, not the page below it. */
export function useCloseOnBack(shown: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useEffect(() => (shown ? closeOnBack(() => close()) : undefined), [shown]);
}
