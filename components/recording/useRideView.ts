import { useEffect, useState } from 'react';

import { every, wallTime } from '@/lib/platform/clock';
import { growClimb } from '@/lib/recording/growingClimb';
import type { RideFigures } from '@/lib/recording/rideStats';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { gpsPresentation } from '@/lib/tracking/gpsTexts';
import { useRecordingGps } from '@/lib/tracking/recordingGps';

const BACKGROUND_WARNING =
  'В фоне GPS недоступен. Держите приложение открытым, иначе в треке возможны пропуски.';

/** What the screen of a running ride shows, anew each second. */
export function useRideView(sessionId: string) {
  const session = useSessionStore();
  const gps = useRecordingGps();
  const [now, setNow] = useState(wallTime);
  useEffect(() => every(1000, () => setNow(wallTime())), []);

  const { points, isPaused, elapsed, distance, maxSpeed, startedAt } = session;
  const [climb, setClimb] = useState(() => growClimb(null, points));
  if (climb.points !== points) setClimb(growClimb(climb, points));

  const isOwnGps = gps.sessionId === sessionId;
  const motionPoint = (isOwnGps ? gps.point : null) ?? points.at(-1) ?? null;
  const { fresh, warning, speed } = gpsPresentation(motionPoint, now, isPaused);
  const isBackgroundLost = !isPaused && isOwnGps && gps.background === 'unavailable';

  const figures: RideFigures = {
    elapsed,
    total: Math.max(0, (now - startedAt) / 1000),
    distance,
    maxSpeed,
    elevation: climb.gainM,
    accuracy: fresh && motionPoint ? motionPoint.accuracy : null,
  };
  return {
    session,
    motionPoint,
    figures,
    speed: speed === null ? '—' : `${speed} км/ч`,
    warnings: [warning, isBackgroundLost ? BACKGROUND_WARNING : null].filter(
      (text) => text !== null,
    ),
    isBackgroundLost,
  };
}
