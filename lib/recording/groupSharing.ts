import type { TrackPoint } from '@/lib/track/trackPoint';
import { listenToRides } from '@/lib/tracking/rideListener';

/** Whether this device shares its position with a ride group. There are no groups yet. */
export function isSharingLocally(_groupId?: string): boolean {
  return false;
}

/** Offers a fix to the ride group of the recording; never fails. */
export async function publishGroupPoint(_point: TrackPoint): Promise<void> {}

export async function stopGroupSharing(): Promise<void> {}

listenToRides({
  onPoint: publishGroupPoint,
  needsPausedGps: () => isSharingLocally(),
  onFinish: stopGroupSharing,
});
