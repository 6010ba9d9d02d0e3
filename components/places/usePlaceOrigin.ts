import { useState } from 'react';

import { requestPlaceLocation } from '@/lib/places/placeActions';
import { usePlacesStore } from '@/lib/places/placesStore';

/** Finds the rider, so that the nearest places come first. */
export function usePlaceOrigin() {
  const setOrigin = usePlacesStore((state) => state.setOrigin);
  const [locating, setLocating] = useState(false);
  const [problem, setProblem] = useState('');
  const locate = async () => {
    if (locating) return;
    setLocating(true);
    setProblem('');
    try {
      setOrigin(await requestPlaceLocation());
    } catch (error) {
      setProblem(
        error instanceof Error
          ? error.message
          : 'Не удалось определить местоположение. Попробуйте ещё раз.',
      );
    }
    setLocating(false);
  };
  return { locating, problem, locate: () => void locate() };
}
