import { wallTime } from '@/lib/platform/clock';

import { serverTime } from './serverTime';

/** Now by the clock that dates the fix: satellites, or the phone's own, which may be hours off. */
export function nowOfFix(timestamp: number): number {
  const [server, phone] = [serverTime(), wallTime()];
  const isDatedByPhone = Math.abs(phone - timestamp) <= Math.abs(server - timestamp);
  // The server's time is known to a second or so: what satellites date isn't from the future.
  return isDatedByPhone ? phone : Math.max(server, timestamp);
}

/** When the fix was measured, by the server's clock. */
export function measuredAt(timestamp: number, now = nowOfFix(timestamp)): string {
  return new Date(serverTime() - (now - timestamp)).toISOString();
}
