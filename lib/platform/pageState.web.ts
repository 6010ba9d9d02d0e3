import { useEffect, useState } from 'react';

/* The page's own storage ends with its tab, so nothing of a rider stays behind. */

function read<T>(key: string, initial: T): T {
  try {
    const stored = sessionStorage.getItem(key);
    return stored === null ? initial : (JSON.parse(stored) as T);
  } catch {
    return initial;
  }
}

/** State that outlives a reload of the page. Change the key when its shape changes. */
export function usePageState<T>(key: string, initial: T) {
  const state = useState(() => read(key, initial));
  const [value] = state;
  useEffect(() => {
    try {
      sessionStorage.setItem(key, JSON.stringify(value));
    } catch {
      // Without storage a reload begins anew.
    }
  }, [key, value]);
  return state;
}

/** Forgets all states whose keys begin so. */
export function forgetPageState(prefix: string): void {
  for (const key of Object.keys(sessionStorage)) {
    if (key.startsWith(prefix)) sessionStorage.removeItem(key);
  }
}
