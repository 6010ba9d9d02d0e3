import { useLayoutEffect, useState } from 'react';

import { every } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';

/** The seconds until `time`, a moment of the server, counted down to 0. */
export function useSecondsUntil(time: number): number {
  const [now, setNow] = useState(serverTime);
  // Before the screen is drawn: a second that is long over must not be counted once more.
  useLayoutEffect(() => {
    const renew = () => setNow(Math.min(serverTime(), time));
    renew();
    return every(1000, renew);
  }, [time]);
  return Math.max(0, Math.ceil((time - now) / 1000));
}
