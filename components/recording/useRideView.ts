import { useEffect, useState } from 'react';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { useDrawnState } from '@/lib/platform/useDrawnState';
import { growClimb } from '@/lib/recording/growingClimb';
import type { RideFigures } from '@/lib/recording/rideStats';
import { useShownTime } from '@/lib/recording/shownTime';
import { STORAGE_FULL } from '@/lib/recording/storageFull';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { gpsPresentation } from '@/lib/tracking/gpsTexts';
import { useRecordingGps } from '@/lib/tracking/recordingGps';
import { rideTime } from '@/lib/tracking/rideTime';

const BACKGROUND_WARNING =
  'В фоне GPS недоступен. Держите приложение открытым, иначе в треке возможны пропуски.';

/** A phone's clock may be wrong by hours; how old a fix is, its own clock tells. */
const readClocks = () => ({ ofRide: rideTime.now(), ofFixes: rideTime.nowOfFixes() });

/**
 * The time, read anew with each second that the ride counts, and each second while it counts none.
 * Read in between, it would run ahead of the ride, and a ride without pauses would show one.
 */
function useRideMoment() {
  const [now, setNow] = useState(readClocks);
  useEffect(() => {
    const read = () => {
      if (getAppActivity() === 'active') setNow(readClocks());
    };
    let stop = every(1000, read);
    const unsubscribe = useSessionStore.subscribe(({ elapsed }, before) => {
      if (elapsed === before.elapsed) return;
      stop();
      read();
      stop = every(1000, read);
    });
    const unsubscribeActivity = subscribeAppActivity(read);
    return () => {
      unsubscribe();
      unsubscribeActivity();
      stop();
    };
  }, []);
  return now;
}

/** What the screen of a running ride shows, anew each second. */
export function useRideView(sessionId: string) {
  const session = useDrawnState(useSessionStore);
  const gps = useDrawnState(useRecordingGps);
  const { seconds: clock } = useDrawnState(useShownTime);
  const now = useRideMoment();

  const { points, isPaused, elapsed, distance, maxSpeed, startedAt } = session;
  const [climb, setClimb] = useState(() => growClimb(null, points));
  if (climb.points !== points) setClimb(growClimb(climb, points));

  const isOwnGps = gps.sessionId === sessionId;
  const motionPoint = (isOwnGps ? gps.point : null) ?? points.at(-1) ?? null;
  const { fresh, warning, speed } = gpsPresentation(motionPoint, now.ofFixes, isPaused);
  const isBackgroundLost = !isPaused && isOwnGps && gps.background === 'unavailable';

  const figures: RideFigures = {
    elapsed: Math.min(elapsed, clock),
    total: Math.max(0, (now.ofRide - startedAt) / 1000),
    distance,
    maxSpeed,
    elevation: climb.gainM,
    accuracy: fresh && motionPoint ? motionPoint.accuracy : null,
  };
  return {
    session,
    motionPoint,
    clock,
    figures,
    speed: speed === null ? '—' : `${speed} км/ч`,
    warnings: [
      session.isStorageFull ? STORAGE_FULL : null,
      warning,
      isBackgroundLost ? BACKGROUND_WARNING : null,
    ].filter((text) => text !== null),
    isBackgroundLost,
  };
}
