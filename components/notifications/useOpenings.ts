import { useNavigation, type Href } from 'expo-router';
import { useCallback, useRef, useState } from 'react';

import { openPageOrTab } from '@/components/header/tabVisit';
import { whileAccount } from '@/lib/account/accountGuard';
import type { SocialNotification } from '@/lib/notifications/inbox';
import { openEntry } from '@/lib/notifications/openEntry';

interface InboxActions {
  fail(text: string): void;
  showRead(id: string): void;
}

/**
 * Opens one thing at a time. After a step to another screen everything stays off until the rider is
 * back, so that a second tap on the way opens nothing.
 */
export function useOpenings(accountId: string | null, { fail, showRead }: InboxActions) {
  const navigation = useNavigation();
  const token = useRef<object | null>(null);
  const [opening, setOpening] = useState(false);

  const begin = (): object | null => {
    if (token.current || !navigation.isFocused()) return null;
    token.current = {};
    setOpening(true);
    return token.current;
  };

  const openRoute = (route: Href) => {
    if (begin()) openPageOrTab(route);
  };

  const open = async (entry: SocialNotification): Promise<void> => {
    const attempt = accountId && begin();
    if (!attempt) return;
    const isAccount = whileAccount(accountId);
    const isCurrent = () => token.current === attempt && navigation.isFocused() && isAccount();
    let hasNavigated = false;
    await openEntry(entry, {
      accountId,
      isCurrent,
      navigate(route) {
        if (!isCurrent()) return;
        hasNavigated = true;
        openPageOrTab(route);
      },
      showRead: () => showRead(entry.id),
      fail,
    });
    if (token.current !== attempt || hasNavigated) return;
    token.current = null;
    setOpening(false);
  };

  /** The rider has left: what is still being opened opens no more. */
  const release = useCallback(() => {
    token.current = null;
  }, []);
  const reset = useCallback(() => {
    token.current = null;
    setOpening(false);
  }, []);
  return { opening, open, openRoute, release, reset };
}
