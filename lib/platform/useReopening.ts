import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';

const pages = new Set<() => void>();

/** Something leads to the page that is open already. */
export function reopenPage(): void {
  for (const act of [...pages]) act();
}

/** Acts when a push leads to the page that asks, while that is the open one: there is something new. */
export function useReopening(act: () => void): void {
  const isFocused = useIsFocused();
  const reopen = useEffectEvent(act);
  useEffect(() => {
    if (!isFocused) return undefined;
    const page = () => reopen();
    pages.add(page);
    return () => void pages.delete(page);
  }, [isFocused]);
}
