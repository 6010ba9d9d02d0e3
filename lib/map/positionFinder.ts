/*
 * Makes one attempt at a time to learn the phone's position. An attempt asks for the permission,
 * looks whether location services are on, tries a remembered fix and only then measures anew; the
 * result goes to the store and then to the callback. Giving up, running out of time and finishing
 * all raise one counter, and the steps compare it with their own number after waiting, so an
 * outdated answer has no effect.
 */
import { createStore } from 'zustand/vanilla';

import { after } from '@/lib/platform/clock';
import {
  getCurrentPosition,
  getLastKnownPosition,
  hasServicesEnabled,
  requestForegroundPermission,
  type Fix,
} from '@/lib/platform/location';
import { withinTime } from '@/lib/platform/timeLimit';
import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import { nowOfFix } from '@/lib/time/fixTime';

import { isUsableFix } from './usableFix';

interface FinderState {
  locating: boolean;
  /** The last position found; an attempt begins without one. */
  position: GeoPoint | null;
  error: string | null;
}

const ATTEMPT_MS = 15_000;
const RECENT_ANSWER_MS = 500;
/**
 * Used twice: as the wish to the device and again to check what it answers. An accuracy of 100 m
 * passes, 101 m doesn't.
 */
const RECENT = { maxAgeMs: 30_000, requiredAccuracyM: 100 };

/** What the device remembers, if it is good enough and comes at once. */
async function recentFix(): Promise<Fix | null> {
  try {
    const fix = await withinTime(RECENT_ANSWER_MS, getLastKnownPosition(RECENT), () => null);
    return fix && isUsableFix(fix, nowOfFix(fix.timestamp), RECENT.requiredAccuracyM) ? fix : null;
  } catch {
    // A failed look into the memory isn't an error of the attempt: find goes on to a new
    // measurement.
    return null;
  }
}

/** Finds the phone's position once for each request, and hands it over. */
export function createPositionFinder(onFound: (position: GeoPoint) => void) {
  const store = createStore<FinderState>(() => ({ locating: false, position: null, error: null }));
  let attempt = 0;
  let stopTimer = () => {};

  /** Null when the attempt was given up on the way. */
  async function find(isCurrent: () => boolean): Promise<GeoPoint | null> {
    const { granted } = await requestForegroundPermission();
    if (!isCurrent()) return null;
    if (!granted) {
      throw new Error(
        'Доступ к геопозиции выключен. Разрешите его в настройках телефона или перемещайте карту вручную.',
      );
    }
    const areServicesOn = await hasServicesEnabled();
    if (!isCurrent()) return null;
    if (!areServicesOn) {
      throw new Error('Геолокация телефона выключена. Включите её в настройках и повторите.');
    }
    const recent = await recentFix();
    if (!isCurrent()) return null;
    // The new measurement only has to lie on earth: age and accuracy, which a remembered fix must
    // prove, aren't checked here.
    const fix = recent ?? (await getCurrentPosition('balanced'));
    if (!isOnEarth(fix)) {
      throw new Error('Телефон не смог определить позицию. Попробуйте ещё раз на открытом месте.');
    }
    return { latitude: fix.latitude, longitude: fix.longitude };
  }

  function cancel(): void {
    // Makes isCurrent false for the running attempt; the device's own work isn't stopped.
    attempt += 1;
    stopTimer();
    store.setState({ locating: false });
  }

  /** Gives up an attempt that still runs; a later answer of the device then changes nothing. */
  function fail(text: string): void {
    cancel();
    store.setState({ error: text });
  }

  async function locate(): Promise<void> {
    // A second call while one runs returns at once, without waiting for the first and without
    // extending its time.
    if (store.getState().locating) return;
    attempt += 1;
    const own = attempt;
    const isCurrent = () => own === attempt;
    store.setState({ locating: true, position: null, error: null });
    stopTimer = after(ATTEMPT_MS, () =>
      fail('Позиция пока не определилась. Попробуйте ещё раз или перемещайте карту вручную.'),
    );
    try {
      const position = await find(isCurrent);
      if (!position || !isCurrent()) return;
      // Comes before the callback: the timer is off and locating is false by then, so the callback
      // could start a new request.
      cancel();
      store.setState({ position });
      onFound(position);
    } catch (error) {
      // An attempt that was given up may still fail later; its error must not replace the state of
      // a newer one.
      if (!isCurrent()) return;
      const reason = error instanceof Error ? error.message : '';
      fail(reason || 'Не удалось определить позицию. Попробуйте ещё раз.');
    }
  }

  return { store, locate, cancel, clearError: () => store.setState({ error: null }) };
}
