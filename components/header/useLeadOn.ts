import { useRoute } from 'expo-router';
import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useIsCovered } from '@/lib/platform/openWindows';

/** Where finished pages lead, by the keys of their routes: a page can be built anew until then. */
const useFinishedPages = create<Record<string, () => void>>(() => ({}));

/**
 * For a page whose work ends with an answer: leads on from it while the rider looks at it. Who has
 * gone elsewhere meanwhile stays there, and is led on when they come back to the page.
 */
export function useLeadOn(): (lead: () => void) => void {
  const { key } = useRoute();
  const isFocused = useIsFocused();
  const isCovered = useIsCovered();
  const isFinished = useFinishedPages((pages) => key in pages);
  useEffect(() => {
    const { [key]: lead, ...others } = useFinishedPages.getState();
    if (!lead || !isFocused || isCovered) return;
    useFinishedPages.setState(others, true);
    lead();
  }, [key, isFinished, isFocused, isCovered]);

  return (lead) => {
    const isSameAccount = whileAccount(getSocialAuthIdentity() ?? '');
    useFinishedPages.setState({ [key]: () => isSameAccount() && lead() });
  };
}

/** The same for the work of an editor, which other pages may have begun. */
export function useLeadOnWhen(isDone: boolean, lead: () => void): void {
  const leadOn = useLeadOn();
  const end = useEffectEvent(() => leadOn(lead));
  useEffect(() => {
    if (isDone) end();
  }, [isDone]);
}
