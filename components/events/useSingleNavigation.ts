import { useFocusEffect } from 'expo-router';
import { useCallback, useRef } from 'react';

/** Two quick taps open a page once. It can be opened again when the rider is back. */
export function useSingleNavigation(): (navigate: () => void) => void {
  const hasLeft = useRef(false);
  useFocusEffect(
    useCallback(() => {
      hasLeft.current = false;
    }, []),
  );
  return (navigate) => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    try {
      navigate();
    } catch (error) {
      hasLeft.current = false;
      throw error;
    }
  };
}
