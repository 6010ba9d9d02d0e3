import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';

import { closeOnBack, stepBackOnBack } from '@/lib/platform/backButton';
import { useIsInFront } from '@/lib/platform/useIsInFront';
import { useIsSeen } from '@/lib/platform/useIsSeen';

/** How many sheets, dialogs and other windows lie over the pages. */
const useOpenWindows = create(() => ({ count: 0 }));
const countWindows = (change: number) =>
  useOpenWindows.setState(({ count }) => ({ count: count + change }));

/** Whether a window lies over the pages: what isn't urgent waits until it has closed. */
export const useIsCovered = () => useOpenWindows(({ count }) => count > 0);

/** Going back closes what lies over the page, not the page below it. */
export function useCloseOnBack(shown: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  const isOpen = useIsInFront() && shown;
  useEffect(() => {
    if (!isOpen) return;
    countWindows(1);
    const stop = closeOnBack(() => close());
    return () => {
      countWindows(-1);
      stop();
    };
  }, [isOpen]);
}

/** Going back first leaves a part of the page that the rider has gone into, then the page. */
export function useStepBack(inside: boolean, onBack: () => void): void {
  const back = useEffectEvent(onBack);
  const isSeen = useIsSeen();
  useEffect(() => (inside && isSeen ? stepBackOnBack(() => back()) : undefined), [inside, isSeen]);
}
