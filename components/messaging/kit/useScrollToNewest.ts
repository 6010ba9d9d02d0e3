import type { LegendListRef } from '@legendapp/list/react-native';
import { useState, type RefObject } from 'react';
import type { ScrollView } from 'react-native';

import { after } from '@/lib/platform/clock';

/** The list stands still when it hasn't moved for so long. */
const STILL_MS = 400;

/**
 * The way to the newest message. When messages change while the list is on its way, it stops short of
 * the end and takes that for the end: then only the scroll view itself still gets there.
 */
export function useScrollToNewest(list: RefObject<LegendListRef | null>) {
  const [way] = useState(() => {
    let stopWaiting: (() => void) | null = null;
    let distance = 0;
    let stepsAway = 0;
    const cancel = () => {
      stopWaiting?.();
      stopWaiting = null;
    };
    const finishWhenStill = () => {
      cancel();
      stopWaiting = after(STILL_MS, () => {
        stopWaiting = null;
        const view = list.current?.getNativeScrollRef() as unknown as ScrollView | undefined;
        view?.scrollToEnd({ animated: false });
      });
    };
    return {
      scrollToNewest(animated: boolean) {
        stepsAway = 0;
        void list.current?.scrollToEnd({ animated });
        finishWhenStill();
      },
      /** After each move: how far the newest message is below what shows. */
      hearMove(next: number) {
        stepsAway = next > distance ? stepsAway + 1 : 0;
        distance = next;
        // The list leaves the end in one step, a rider who scrolls back in many.
        if (stepsAway > 1) cancel();
        else if (stopWaiting) finishWhenStill();
      },
    };
  });
  return way;
}
