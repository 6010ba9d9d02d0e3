import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';

import { subscribeSessionDeletions } from '@/lib/db/deletions';
import { createProfileRefresh, type ProfileActivity } from '@/lib/profile/profileRefresh';

/** Reads the profile anew at each visit and after each deletion of a ride. */
export function useProfileRefresh(
  ownerId: string,
): ProfileActivity & { refresh: () => Promise<void> } {
  const [shown, setShown] = useState<ProfileActivity>({
    activity: null,
    loading: true,
    error: '',
  });
  const [page] = useState(() => createProfileRefresh(ownerId, setShown));
  useFocusEffect(
    useCallback(() => {
      void page.refresh();
    }, [page]),
  );
  useEffect(() => subscribeSessionDeletions(() => void page.restart()), [page]);
  useEffect(() => page.stop, [page]);
  return { ...shown, refresh: page.refresh };
}
