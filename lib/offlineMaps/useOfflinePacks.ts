import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';

import { useQuery } from '@/lib/backend/useQuery';

import { subscribeToProgress, unsubscribeFromProgress } from './downloads';
import { getOfflinePacks, type OfflinePackSummary } from './packs';

const POLL_MS = 2000;
const INTERRUPTED =
  'Скачивание прервано. Проверьте интернет и свободное место, затем продолжите загрузку.';

const NONE: OfflinePackSummary[] = [];

/** The regions on this phone, kept up to date while their screen is in front. */
export function useOfflinePacks() {
  const isFocused = useIsFocused();
  /** By the region's name. */
  const [failures, setFailures] = useState<Readonly<Record<string, string>>>({});
  const reportError = (name: string) => setFailures((known) => ({ ...known, [name]: INTERRUPTED }));
  const clearError = (name: string) => setFailures(({ [name]: _, ...others }) => others);

  const query = useQuery('offline-maps', getOfflinePacks, { everyMs: POLL_MS });
  const { data: packs = NONE } = query;
  const names = JSON.stringify(packs.map(({ name }) => name));
  useEffect(() => {
    if (!isFocused) return undefined;
    const followed = JSON.parse(names) as string[];
    for (const name of followed) {
      subscribeToProgress(
        name,
        () => {},
        () => reportError(name),
      );
    }
    return () => followed.forEach(unsubscribeFromProgress);
  }, [isFocused, names]);

  return {
    packs,
    loading: query.isLoading,
    /** Why the list may be old; empty when it isn't. */
    error: query.error ? 'Не удалось прочитать сохранённые карты. Повторите проверку.' : '',
    failures,
    refresh: query.reload,
    reportError,
    clearError,
  };
}

export type OfflinePacks = ReturnType<typeof useOfflinePacks>;
