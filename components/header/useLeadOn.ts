import { useRoute } from 'expo-router';
import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useIsCovered } from '@/lib/platform/openWindows';

/**
 * Where finished pages lead, by the keys of their routes: a page can be built anew until then. Null
 * once it has led on.
 */
const useFinishedPages = create<Record<string, (() => void) | null>>(() => ({}));

/** Nothing that was written there can get lost any more. */
export const isFinished = (page: string) => page in useFinishedPages.getState();

/**
 * For a page whose work ends with an answer: leads on from it while the rider looks at it. Who has
 * gone elsewhere meanwhile stays there, and is led on when they come back to the page.
 */
export function useLeadOn(): (lead: () => void) => void {
  const { key } = useRoute();
  const isFocused = useIsFocused();
  const isCovered = useIsCovered();
  const isReady = useFinishedPages((pages) => !!pages[key]);
  useEffect(() => {
    const lead = useFinishedPages.getState()[key];
    if (!lead || !isFocused || isCovered) return;
    useFinishedPages.setState({ [key]: null });
    lead();
  }, [key, isReady, isFocused, isCovered]);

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
