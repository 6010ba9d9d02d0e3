/*
 * Supplies a ticking device clock and turns the distance between two times in milliseconds into
 * whole seconds.
 */
import { useEffect, useState } from 'react';

/** The time, renewed every second for countdowns. */
export function useNow(): number {
  const [now, setNow] = useState(() => Date.now());
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return now;
}

/**
 * Rounds up, so 1 ms left still counts as 1 and 1200 ms as 2; 0 appears only once the time is
 * reached, and a past time stays at 0.
 */
export function secondsUntil(time: number, now: number): number {
  return Math.max(0, Math.ceil((time - now) / 1000));
}
