import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every, steadyTime } from '@/lib/platform/clock';
import { getPointQualityIssue } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { GPS_STALE_MS } from '@/lib/tracking/gpsTexts';
import { rideTime } from '@/lib/tracking/rideTime';

const CHECK_MS = 250;
const UNTOUCHED_MS = 5000;
const LEAST_KMH = 3;

function isRiding(point: TrackPoint): boolean {
  const now = rideTime.now();
  const ageMs = rideTime.nowOfFixes() - point.timestamp;
  return (
    getPointQualityIssue(point) === null &&
    point.speed >= LEAST_KMH &&
    point.timestamp <= now &&
    ageMs <= GPS_STALE_MS
  );
}

/**
 * Brings the camera back to a rider who has looked around on the map and rides on: nobody takes a
 * hand off the bar for that.
 */
export function createAutoFollow() {
  let point: TrackPoint | null = null;
  let resume = () => {};
  let touching = false;
  let touchedAt = steadyTime();

  const interact = () => {
    touchedAt = steadyTime();
  };

  return {
    interact,
    touchStart() {
      touching = true;
      interact();
    },
    touchEnd() {
      touching = false;
      interact();
    },
    /** The newest fix, and what to do when following may come back. */
    update(newest: TrackPoint | null, onResume: () => void) {
      point = newest;
      resume = onResume;
    },
    /** Waits for the moment to resume, once; returns the end of the wait. */
    start() {
      let stopChecks = () => {};
      const check = () => {
        if (touching || steadyTime() - touchedAt < UNTOUCHED_MS) return;
        if (!point || !isRiding(point)) return;
        stopChecks();
        resume();
      };
      const follow = (activity: string) => {
        stopChecks();
        if (activity === 'active') {
          interact();
          stopChecks = every(CHECK_MS, check);
        } else touching = false;
      };
      follow(getAppActivity());
      const unsubscribe = subscribeAppActivity(follow);
      return () => {
        unsubscribe();
        stopChecks();
        touching = false;
      };
    },
  };
}

export type AutoFollow = ReturnType<typeof createAutoFollow>;
