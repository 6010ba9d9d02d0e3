import { useEffect, useEffectEvent, useState } from 'react';

import { after } from '@/lib/platform/clock';

const PATIENCE_MS = 20_000;
const SLOW = 'Карта загружается дольше обычного. Проверьте подключение или откройте список.';

/** Whether the map has come up in this style, what kept it from it, and another try. */
export function useMapLoading(styleURL: string) {
  const [generation, setGeneration] = useState(0);
  const [loadedKey, setLoadedKey] = useState<string | null>(null);
  const [failure, setFailure] = useState<{ key: string; text: string } | null>(null);
  // Another style or another try starts all of it anew.
  const key = `${styleURL}:${generation}`;
  const loaded = loadedKey === key;

  const complain = useEffectEvent(() => {
    if (!loaded) setFailure({ key, text: SLOW });
  });
  useEffect(() => after(PATIENCE_MS, () => complain()), [key]);

  return {
    /** The map's React key. */
    generation,
    loaded,
    error: failure?.key === key ? failure.text : null,
    finish() {
      setLoadedKey(key);
      setFailure(null);
    },
    fail: (text: string | null) => setFailure(text === null ? null : { key, text }),
    restart: () => setGeneration(generation + 1),
  };
}
