import type { Fix } from './location.types';
import { stepBetween } from './trackReplay';
import { installReplay, isReplaying, replayedFix } from './locationReplay';

/**
 * The one watch on the browser's position that all listeners share, so that the recording and the
 * map get the same fixes with the same times.
 */
interface Listener {
  onFix: (fix: Fix) => void;
  onError?: (message: string) => void;
}

/** A browser reports movement only; a standing rider should be seen standing. */
const QUIET_MS = 5000;

const MOTION_SEC = 10;
/** Faster is no rider but a jump of the position. */
const MOST_MPS = 150 / 3.6;

const listeners = new Set<Listener>();
let stopSource: (() => void) | null = null;
let latest: Fix | null = null;

export function fixOf({ coords, timestamp }: GeolocationPosition): Fix {
  const { latitude, longitude, altitude, accuracy, altitudeAccuracy, heading, speed } = coords;
  return {
    latitude,
    longitude,
    altitude,
    accuracy,
    altitudeAccuracy,
    heading: Number.isNaN(heading) ? null : heading,
    speed,
    timestamp,
  };
}

/** Computers without GPS tell no speed: it follows from the way since the fix before. */
function withMotion(fix: Fix, before: Fix | null): Fix {
  const seconds = before ? (fix.timestamp - before.timestamp) / 1000 : 0;
  if (fix.speed !== null || !before || seconds <= 0 || seconds > MOTION_SEC) return fix;
  const { metres, heading } = stepBetween(before, fix);
  if (metres / seconds > MOST_MPS) return fix;
  return { ...fix, speed: metres / seconds, heading: metres > 0 ? heading : before.heading };
}

function publish(fix: Fix): void {
  latest = fix;
  for (const listener of [...listeners]) listener.onFix(fix);
}

function watchReplay(): () => void {
  const emit = () => {
    const fix = replayedFix();
    if (fix) publish(fix);
  };
  emit();
  const timer = setInterval(emit, 1000);
  return () => clearInterval(timer);
}

function watchBrowser(): () => void {
  let heardAtMs = Date.now();
  const receive = (position: GeolocationPosition) => {
    heardAtMs = Date.now();
    publish(withMotion(fixOf(position), latest));
  };
  const fail = ({ message }: GeolocationPositionError) => {
    for (const listener of [...listeners]) listener.onError?.(message);
  };
  const watch = navigator.geolocation.watchPosition(receive, fail, { enableHighAccuracy: true });
  const timer = setInterval(() => {
    if (Date.now() - heardAtMs < QUIET_MS) return;
    heardAtMs = Date.now();
    navigator.geolocation.getCurrentPosition(receive, () => undefined, {
      enableHighAccuracy: true,
      maximumAge: 0,
    });
  }, 1000);
  return () => {
    navigator.geolocation.clearWatch(watch);
    clearInterval(timer);
  };
}

function restart(): void {
  stopSource?.();
  stopSource = null;
  if (listeners.size > 0) stopSource = isReplaying() ? watchReplay() : watchBrowser();
}

installReplay(() => {
  latest = null;
  restart();
});

export function listenToFixes(listener: Listener): () => void {
  listeners.add(listener);
  if (!stopSource) restart();
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) restart();
  };
}

export function latestFix(): Fix | null {
  return latest;
}
