import { useEffect, useEffectEvent } from 'react';

import { closeOnBack, stepBackOnBack } from '@/lib/platform/backButton';
import { coverPages } from '@/lib/platform/openWindows';
import { useIsInFront } from '@/lib/platform/useIsInFront';
import { useIsSeen } from '@/lib/platform/useIsSeen';

/** Going back closes what lies over the page, not the page below it. */
export function useCloseOnBack(shown: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  const isOpen = useIsInFront() && shown;
  useEffect(() => {
    if (!isOpen) return;
    const stops = [coverPages(), closeOnBack(() => close())];
    return () => {
      for (const stop of stops) stop();
    };
  }, [isOpen]);
}

/** Going back first leaves a part of the page that the rider has gone into, then the page. */
export function useStepBack(inside: boolean, onBack: () => void): void {
  const back = useEffectEvent(onBack);
  const isSeen = useIsSeen();
  useEffect(() => (inside && isSeen ? stepBackOnBack(() => back()) : undefined), [inside, isSeen]);
}
