import { useEffect, useState } from 'react';

import { getSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import type { HistoryEntry } from '@/lib/history/sessionHistory';
import { resolveHistoryPlace } from '@/lib/history/startPlaces';
import { validStartPoint } from '@/lib/history/startPoint';
import { after } from '@/lib/platform/clock';
import { useIsSeen } from '@/lib/platform/useIsSeen';

type Names = ReadonlyMap<string, string>;

const NO_NAMES: Names = new Map();

/** Names that are known arrive all at once: the list draws them together. */
const GATHER_MS = 50;

/** Names of the places where the listed rides began, by the rides' ids, while the list is seen. */
export function useHistoryLocations(
  sessions: readonly Pick<HistoryEntry, 'id' | 'ownerId' | 'startPoint'>[],
): Names {
  const identity = useSocialAuthIdentity();
  const epoch = getSocialAuthEpoch();
  const isSeen = useIsSeen();
  const [found, setFound] = useState({ epoch, names: NO_NAMES });

  useEffect(() => {
    if (!identity || !isSeen) return;
    let isWanted = true;
    let cancelDrawing: (() => void) | null = null;
    const names = new Map<string, string>();
    const draw = () => {
      cancelDrawing = null;
      setFound((before) => {
        const known = before.epoch === epoch ? before.names : NO_NAMES;
        return { epoch, names: new Map([...known, ...names]) };
      });
    };
    for (const { id, ownerId, startPoint } of sessions) {
      if (ownerId !== identity || !validStartPoint(startPoint)) continue;
      void resolveHistoryPlace(identity, startPoint, () => isWanted).then((name) => {
        if (!name || !isWanted) return;
        names.set(id, name);
        cancelDrawing ??= after(GATHER_MS, draw);
      });
    }
    return () => {
      isWanted = false;
      cancelDrawing?.();
    };
  }, [identity, epoch, sessions, isSeen]);

  // A longer list keeps the names of the shorter one until its own have come.
  return found.epoch === epoch ? found.names : NO_NAMES;
}
