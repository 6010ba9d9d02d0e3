import { useEffect, useEffectEvent, useRef } from 'react';

import { after } from '@/lib/platform/clock';
import { getNetworkState } from '@/lib/platform/network';

const PATIENCE_MS = 20_000;
/** What the phone has stored is there sooner, and nothing else will come. */
const OFFLINE_PATIENCE_MS = 5_000;

const isOffline = () =>
  getNetworkState().then(
    ({ isConnected }) => isConnected === false,
    () => false,
  );

/**
 * Tells of a map whose style doesn't come: Android's SDK never does, and without a style a map shows
 * nothing at all. Returns what is to be called when the style is there.
 */
export function useMissingStyle(styleURL: string, onMissing: () => void): () => void {
  const isThere = useRef(false);
  const complain = useEffectEvent(() => {
    if (!isThere.current) onMissing();
  });
  useEffect(() => {
    isThere.current = false;
    let isWanted = true;
    let stop = () => {};
    void isOffline().then((offline) => {
      if (isWanted) stop = after(offline ? OFFLINE_PATIENCE_MS : PATIENCE_MS, () => complain());
    });
    return () => {
      isWanted = false;
      stop();
    };
  }, [styleURL]);
  return () => {
    isThere.current = true;
  };
}
