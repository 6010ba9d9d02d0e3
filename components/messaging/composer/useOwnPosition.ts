/*
 * Gets one fresh GPS point on request and lets a later decision overrule it. Each request takes a
 * number, and an answer counts only while its number is still the latest. With request 1 under
 * way, `drop` raises the number to 2, and the fix that arrives for 1 is ignored. Leaving the
 * screen does the same.
 */
import { useEffect, useRef, useState } from 'react';

import type { LocationPayload } from '@/lib/messaging/messagePayload';
import { getCurrentPosition, requestForegroundPermission } from '@/lib/platform/location';
import { withinTime } from '@/lib/platform/timeLimit';
import { measuredAt, nowOfFix } from '@/lib/time/fixTime';

const OLDEST_MS = 60_000;
const PATIENCE_MS = 20_000;

async function freshPosition(): Promise<LocationPayload> {
  if (!(await requestForegroundPermission()).granted) throw new Error('location_denied');
  const fix = await withinTime(PATIENCE_MS, getCurrentPosition('high'), () => {
    throw new Error('location_late');
  });
  // The phone may return a remembered fix: one 61 seconds old is refused, one exactly 60 seconds
  // old passes.
  if (nowOfFix(fix.timestamp) - fix.timestamp > OLDEST_MS) throw new Error('location_stale');
  return {
    latitude: fix.latitude,
    longitude: fix.longitude,
    ...(fix.accuracy !== null && { accuracyM: fix.accuracy }),
    capturedAt: measuredAt(fix.timestamp),
  };
}

/** Asks GPS for a point. Whatever the rider chooses meanwhile counts more: call `drop` then. */
export function useOwnPosition(onPoint: (point: LocationPayload) => void) {
  const [locating, setLocating] = useState(false);
  const [error, setError] = useState('');
  const request = useRef(0);
  useEffect(
    () => () => {
      request.current += 1;
    },
    [],
  );

  const locate = async () => {
    request.current += 1;
    const current = request.current;
    setLocating(true);
    setError('');
    try {
      const point = await freshPosition();
      if (current === request.current) onPoint(point);
    } catch {
      // Refusal, delay and an old fix all end in the same message, which points to the map
      // instead.
      if (current === request.current) {
        setError('Не удалось получить свежую позицию GPS. Выберите точку на карте.');
      }
    }
    // An overtaken request must not switch off the indicator of the one that followed it.
    if (current === request.current) setLocating(false);
  };
  const drop = () => {
    request.current += 1;
    setLocating(false);
  };
  return { locating, error, locate, drop };
}
