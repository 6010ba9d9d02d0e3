/*
 * Publishes the rider's GPS fixes to the server for one session. Fixes from the watch and ticks of
 * a timer both end in publish, which reports the expiry, reports the lack of a usable fix, sends,
 * or does nothing. These calls share the latest fix, the last rejected one and the time of the
 * last attempt. The caller hears of results through callbacks and receives each cleanup through
 * onEnd; a broadcast can end during an await, which is why isCurrent is asked again and again.
 */
import { callBackend } from '@/lib/account/callBackend';
import { errorMessage } from '@/lib/backend/errorMessage';
import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import { every, steadyTime } from '@/lib/platform/clock';
import { getLastKnownPosition, watchPosition, type Fix } from '@/lib/platform/location';
import { measuredAt, nowOfFix } from '@/lib/time/fixTime';
import { serverTime } from '@/lib/time/serverTime';

/* Sends positions to the map of others, as long as a broadcast is open. */

export interface GeoSession {
  id: string;
  owner_id: string;
  expires_at: string;
}

interface Broadcast {
  isCurrent(): boolean;
  /** Takes what has to be done when the broadcast ends. */
  onEnd(end: () => void): void;
  onStatus(status: string): void;
  /** Its time is over. */
  onExpired(): void;
  /** The server has closed it. */
  onClosed(): void;
}

const WATCH_MS = 15_000;
const SPACING_MS = 30_000;
const OLDEST_MS = 120_000;
const AHEAD_MS = 30_000;
const WORST_ACCURACY_M = 100;

/** Whether others may be shown this fix as the rider's position. */
export function validMeasurement(
  fix: GeoPoint & { timestamp: number; accuracy?: number | null },
  now = serverTime(),
): boolean {
  // The limits themselves still pass: an accuracy of 100 m is valid, 100.5 m isn't. A missing
  // accuracy is refused.
  const { timestamp, accuracy } = fix;
  return (
    timestamp >= now - OLDEST_MS &&
    timestamp <= now + AHEAD_MS &&
    accuracy != null &&
    accuracy >= 0 &&
    accuracy <= WORST_ACCURACY_M &&
    isOnEarth(fix)
  );
}

export async function startGeoPublishing(
  session: GeoSession,
  { isCurrent, onEnd, onStatus, onExpired, onClosed }: Broadcast,
): Promise<void> {
  let last: Fix | null = null;
  // Timestamp of the fix that the server refused. publish won't send that one again and waits for
  // a fix with another timestamp.
  let rejectedAt: number | null = null;
  let triedAt = -Infinity;
  let isSending = false;

  const send = async (fix: Fix) => {
    const args = {
      p_session_id: session.id,
      p_lat: fix.latitude,
      p_lng: fix.longitude,
      p_accuracy: fix.accuracy,
      p_measured_at: measuredAt(fix.timestamp),
    };
    try {
      await callBackend('geo_publish', args, () => undefined, { owner: session.owner_id });
      if (isCurrent()) onStatus('Точная позиция передана; в фоне обновления ограничены ОС');
    } catch (error) {
      if (!isCurrent()) return;
      const message = errorMessage(error);
      if (message === 'geo_session_closed') {
        onClosed();
      } else if (message === 'invalid_measurement') {
        rejectedAt = fix.timestamp;
        onStatus('Сервер отклонил GPS; ожидаем новое точное измерение');
      } else {
        onStatus('Нет подтверждения сервера; повторим не раньше чем через 30 секунд');
      }
    }
  };

  const publish = async () => {
    if (!isCurrent() || isSending) return;
    if (Date.parse(session.expires_at) <= serverTime()) {
      onExpired();
    } else if (
      !last ||
      !validMeasurement(last, nowOfFix(last.timestamp)) ||
      last.timestamp === rejectedAt
    ) {
      onStatus('Нет свежего точного GPS; маркер скрывается по TTL');
    } else if (steadyTime() - triedAt >= SPACING_MS) {
      // Set before sending, so a failed attempt also holds back the next one for 30 s.
      triedAt = steadyTime();
      isSending = true;
      await send(last);
      isSending = false;
    }
  };

  const stopWatch = await watchPosition(
    { accuracy: 'high', timeIntervalMs: WATCH_MS, distanceIntervalM: 0 },
    (fix) => {
      last = fix;
      void publish();
    },
  );
  // The broadcast ended while the watch was starting: its endings have already run, so the watch
  // is stopped here.
  if (!isCurrent()) {
    stopWatch();
    return;
  }
  onEnd(stopWatch);
  const known = await getLastKnownPosition({
    maxAgeMs: OLDEST_MS,
    requiredAccuracyM: WORST_ACCURACY_M,
  });
  if (!isCurrent()) return;
  last = known ?? last;
  await publish();
  // Sends the latest fix again while it is still valid, and notices the expiry even when no new
  // fixes come.
  if (isCurrent()) onEnd(every(SPACING_MS, () => void publish()));
}
