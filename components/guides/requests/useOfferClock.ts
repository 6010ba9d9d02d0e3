/*
 * Keeps a wall-clock time that ticks each second while an offered request has an expiry, and
 * returns it with a function to renew it at once.
 */
import { useEffect, useState } from 'react';

import type { GuideRequest } from '@/lib/guides/records';
import { every, wallTime } from '@/lib/platform/clock';

const TICK_MS = 1000;

/** The time, as long as an offer can still run out. */
export function useOfferClock({ status, offer }: GuideRequest): [now: number, update: () => void] {
  const [now, setNow] = useState(wallTime);
  const update = () => setNow(wallTime());
  // Undefined stops the ticking.
  const expiresAt = status === 'offered' ? offer?.expires_at : undefined;
  useEffect(() => (expiresAt ? every(TICK_MS, () => setNow(wallTime())) : undefined), [expiresAt]);
  return [now, update];
}
