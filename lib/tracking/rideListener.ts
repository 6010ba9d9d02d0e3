import type { TrackPoint } from '@/lib/track/trackPoint';

/** Whoever goes along with the recording, such as the riders who ride in company. */
export interface RideListener {
  /** Each valid fix of the ride that is recorded, also in a process without screens. */
  onPoint(point: TrackPoint): Promise<void>;
  /** Asked all through a pause: whether others want to see the rider wait, so that GPS goes on. */
  needsPausedGps(): boolean;
  onFinish(): Promise<void>;
}

let listener: RideListener | null = null;

/**
 * There is one listener, for the whole life of the process. `index.ts` has to load the module that
 * calls this: the phone may start the app only to deliver fixes, and then no screen does.
 */
export function listenToRides(next: RideListener): void {
  listener = next;
}

export async function tellPoint(point: TrackPoint): Promise<void> {
  await listener?.onPoint(point);
}

export function isGpsNeededInPause(): boolean {
  return listener?.needsPausedGps() ?? false;
}

export async function tellFinish(): Promise<void> {
  await listener?.onFinish();
}
