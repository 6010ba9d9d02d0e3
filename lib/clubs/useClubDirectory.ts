import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useIsSeen } from '@/lib/platform/useIsSeen';

import { createClubDirectory, type LoadClubPage } from './clubDirectory';

/** The clubs that `loadPage` finds. Another function begins with nothing, like another account. */
export function useClubDirectory(owner: string, loadPage: LoadClubPage) {
  const isOwn = useSocialAuthIdentity() === owner;
  const isSeen = useIsSeen();
  const directory = useMemo(() => createClubDirectory(owner, loadPage), [owner, loadPage]);
  const { rows, loading, error } = useStore(directory.store);
  useEffect(() => (isSeen ? directory.start() : undefined), [directory, isSeen]);
  const data = isOwn ? rows : [];
  return {
    data,
    /** The first page is on its way. */
    loading: !isOwn || (loading === 'refresh' && data.length === 0),
    loadingMore: isOwn && loading === 'more',
    /** In the rider's words; empty when there is none. */
    error: isOwn ? (error?.message ?? '') : '',
    loadMore: directory.loadMore,
    retry: directory.retry,
  };
}
