import { fieldsOf } from '@/lib/backend/record';
import { keyValue } from '@/lib/platform/keyValue';

import { rideTime, type ClockShift } from './rideTime';

/*
 * A ride's time outlives the app: the system may start it again only to deliver fixes, and these
 * have to follow those from before.
 */

interface Ride {
  sessionId: string;
  ownerId: string | null;
}

/** With the account's id, by which a purge finds it. */
function keyOf({ ownerId, sessionId }: Ride): string {
  return `velq:ride-time:v1:${ownerId}:${sessionId}`;
}

function parseShift(stored: string | null): ClockShift | undefined {
  const { setBackMs, leadMs } = fieldsOf(JSON.parse(stored ?? 'null'));
  const isShift = Number.isFinite(setBackMs) && Number.isFinite(leadMs);
  return isShift ? ({ setBackMs, leadMs } as ClockShift) : undefined;
}

/** Remembers from now on how the ride's time differs from the device's. */
export function keepRideTime(ride: Ride): void {
  rideTime.onSetBack = (shift) => {
    keyValue
      .setItem(keyOf(ride), JSON.stringify(shift))
      .catch((error: unknown) => console.warn('[GPS] Сдвиг часов не сохранён:', error));
  };
}

/** Goes on in the time of a ride that an earlier run of the app began. */
export async function resumeRideTime(ride: Ride, notBefore = 0): Promise<void> {
  const stored = await keyValue.getItem(keyOf(ride)).catch(() => null);
  rideTime.begin(notBefore, parseShift(stored));
  keepRideTime(ride);
}

export async function forgetRideTime(ride: Ride): Promise<void> {
  rideTime.onSetBack = () => undefined;
  await keyValue.removeItem(keyOf(ride));
}
