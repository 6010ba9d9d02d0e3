import { useLayoutEffect, useState } from 'react';

/** The seconds until `time`, counted down to 0. */
export function useSecondsUntil(time: number): number {
  const [now, setNow] = useState(() => Date.now());
  // Before the screen is drawn: a second that is long over must not be counted once more.
  useLayoutEffect(() => {
    const renew = () => {
      setNow(Date.now());
      if (Date.now() >= time) clearInterval(timer);
    };
    const timer = setInterval(renew, 1000);
    renew();
    return () => clearInterval(timer);
  }, [time]);
  return Math.max(0, Math.ceil((time - now) / 1000));
}
