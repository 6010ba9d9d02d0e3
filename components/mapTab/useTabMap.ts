import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { useRetryOnline } from '@/lib/platform/networkReturn';
import { after } from '@/lib/platform/clock';

const PATIENCE_MS = 20_000;
const SLOW = 'Карта загружается дольше обычного. Проверьте подключение или откройте список.';
const FAILED = 'Не удалось загрузить карту. Проверьте подключение или откройте список.';

/** Whether the tab's map has come up in this style, what kept it from it, and another try. */
export function useTabMap(styleURL: string) {
  const [generation, setGeneration] = useState(0);
  const [loadedKey, setLoadedKey] = useState<string | null>(null);
  const [failure, setFailure] = useState<{ key: string; text: string } | null>(null);
  // Another style or another try starts all of it anew.
  const key = `${styleURL}:${generation}`;
  const loaded = loadedKey === key;
  const error = failure?.key === key ? failure.text : null;
  /** A tile that is missing later on is no map that can't load. */
  const completeKey = useRef<string | null>(null);

  const complain = useEffectEvent(() => {
    if (!loaded) setFailure({ key, text: SLOW });
  });
  useEffect(() => after(PATIENCE_MS, () => complain()), [key]);

  const restart = () => setGeneration(generation + 1);
  useRetryOnline(error === FAILED || error === SLOW, restart);

  const finish = () => {
    setLoadedKey(key);
    setFailure(null);
  };
  return {
    /** The map's React key. */
    generation,
    loaded,
    error,
    fail: (text: string | null) => setFailure(text === null ? null : { key, text }),
    restart,
    events: {
      onDidFinishLoadingStyle: finish,
      onDidFinishLoadingMap() {
        completeKey.current = key;
        finish();
      },
      onMapLoadingError() {
        if (completeKey.current !== key) setFailure({ key, text: FAILED });
      },
    },
  };
}
