import { useEffect, useRef, useState } from 'react';

import { fetchTyping, sendTyping } from '@/lib/messaging/messageCommands';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import { every, steadyTime } from '@/lib/platform/clock';
import { useIsSeen } from '@/lib/platform/useIsSeen';

const ASK_MS = 5000;
const TELL_MS = 3000;

/**
 * Who else writes at this moment, and how the others learn that the rider does. `heard` is the newest
 * message of somebody else: its author has finished.
 */
export function useTyping(context: MessengerContext, heard: string | undefined) {
  const [names, setNames] = useState<string[]>([]);
  const [lastHeard, setLastHeard] = useState(heard);
  if (heard !== lastHeard) {
    setLastHeard(heard);
    setNames([]);
  }
  const toldAt = useRef(-Infinity);
  const isSeen = useIsSeen();
  const { kind, id } = context;

  useEffect(() => {
    if (!isSeen || !id) return;
    let isWanted = true;
    let isAsking = false;
    const take = (next: string[]) => {
      isAsking = false;
      if (isWanted) setNames((shown) => (shown.join() === next.join() ? shown : next));
    };
    const stop = every(ASK_MS, () => {
      if (isAsking) return;
      isAsking = true;
      fetchTyping({ kind, id }).then(take, () => take([]));
    });
    return () => {
      isWanted = false;
      stop();
      setNames([]);
    };
  }, [isSeen, kind, id]);

  const tell = (text: string) => {
    const now = steadyTime();
    if (!id || now - toldAt.current <= TELL_MS) return;
    toldAt.current = now;
    // The others learn it a little later, or not at all.
    sendTyping({ kind, id }, text !== '').catch(() => {});
  };
  return { names, tell };
}
