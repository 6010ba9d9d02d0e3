import { useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { ownWords } from '@/lib/backend/failureText';
import { requestPlaceLocation } from '@/lib/places/placeActions';
import { usePlacesStore } from '@/lib/places/placesStore';

/** Finds the rider, so that the nearest places come first. */
export function usePlaceOrigin() {
  const setOrigin = usePlacesStore((state) => state.setOrigin);
  const { busy: locating, run } = useOneAtATime();
  const [problem, setProblem] = useState('');
  const locate = async () => {
    setProblem('');
    try {
      setOrigin(await requestPlaceLocation());
    } catch (error) {
      setProblem(ownWords(error, 'Не удалось определить местоположение. Попробуйте ещё раз.'));
    }
  };
  return { locating, problem, locate: () => void run(locate) };
}
