import { useCallback, useEffect, useState } from 'react';

import { ownWords } from '@/lib/backend/failureText';
import { useIsSeen } from '@/lib/platform/useIsSeen';
import { usePlacesStore } from '@/lib/places/placesStore';

const hydrate = () => void usePlacesStore.getState().hydrate();

/** What another phone has saved shows at each visit and each return to the app. */
export function useRefreshOnVisit(): void {
  const isSeen = useIsSeen();
  useEffect(() => {
    if (isSeen) hydrate();
  }, [isSeen]);
}

interface FailedSave {
  placeId: string;
  saved: boolean;
  ownerId: string | null;
  message: string;
}

/** Saving places from a screen, with the last failure and a way to repeat it. */
export function useSavedPlaces() {
  useRefreshOnVisit();
  const ownerId = usePlacesStore((state) => state.ownerId);
  const [saving, setSaving] = useState<ReadonlySet<string>>(new Set());
  const [failure, setFailure] = useState<FailedSave | null>(null);

  // One identity: the cards of a long list get it.
  const save = useCallback(async (placeId: string, saved: boolean) => {
    const store = usePlacesStore.getState();
    setFailure(null);
    setSaving((ids) => new Set(ids).add(placeId));
    try {
      await store.toggleFavorite(placeId, saved);
    } catch (error) {
      const message = ownWords(error, 'Не удалось сохранить место. Попробуйте ещё раз.');
      setFailure({ placeId, saved, ownerId: store.ownerId, message });
    }
    setSaving((ids) => new Set([...ids].filter((id) => id !== placeId)));
  }, []);

  // What one rider tapped must not happen to the next one's places.
  const failed = failure?.ownerId === ownerId ? failure : null;
  return {
    save,
    saving,
    failure: failed && {
      message: failed.message,
      retry: () => void save(failed.placeId, failed.saved),
    },
    hydrate,
  };
}
