/*
 * Holds the latest usable fix of the map's location service and gives it to the callback when a
 * request is open. The watch runs only while the screen is active and the app in front; when that
 * changes, setUp drops the old watch and position and starts anew or stays idle. Fixes arrive in
 * receive, requests in locate, and both end in deliver, which acts once the map is ready too. A
 * set-up number lets an older, still waiting set-up notice that it has been replaced.
 */
import { createStore } from 'zustand/vanilla';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';
import { hasServicesEnabled, requestForegroundPermission } from '@/lib/platform/location';
import { getLastMapLocation, watchMapLocation, type MapLocation } from '@/lib/platform/mapSdk';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { nowOfFix } from '@/lib/time/fixTime';

import { isUsableFix } from './usableFix';

interface FollowerState {
  position: GeoPoint | null;
  /** The map may show the device's position. */
  enabled: boolean;
  locating: boolean;
  error: string | null;
}

const REQUEST_MS = 15_000;

/**
 * A missing timestamp becomes NaN, which fails the age comparison, so such a fix is never usable.
 */
const isUsable = ({ coords, timestamp }: MapLocation) =>
  isUsableFix({ ...coords, timestamp }, nowOfFix(timestamp ?? NaN));

/**
 * Keeps the position of the map's own location service for as long as its screen is shown and the
 * app is in front. A request hands it over once the map has loaded.
 */
export function createPositionFollower(onPosition: (position: GeoPoint) => void) {
  const store = createStore<FollowerState>(() => ({
    position: null,
    enabled: false,
    locating: false,
    error: null,
  }));
  let active = false;
  let inFront = getAppActivity() !== 'background';
  let mapReady = false;
  let last: MapLocation | null = null;
  let hasFailed = false;
  let setUpNumber = 0;
  // Permission questions still open; while there are any, changes of the app's state are left
  // aside.
  let questions = 0;
  let stopWatch = () => {};
  let stopTimer = () => {};

  const isLive = () => active && inFront;

  function cancel(): void {
    stopTimer();
    // Called at every step of a gesture: nobody has to hear of it unless it changes something.
    if (store.getState().locating) store.setState({ locating: false });
  }

  function deliver(): void {
    const { locating, position } = store.getState();
    // The fix is checked again because it can age while it is held: one received 31 seconds ago
    // still stands in the store but isn't handed over, and the request waits for the next.
    if (!isLive() || !mapReady || !locating || !position || !last || !isUsable(last)) return;
    cancel();
    onPosition(position);
  }

  function receive(location: MapLocation): void {
    if (!isLive() || !isUsable(location)) return;
    // The last known location may arrive after a newer one from the watch. An equal timestamp is
    // let through.
    if (last && (location.timestamp ?? 0) < (last.timestamp ?? 0)) return;
    last = location;
    const { latitude, longitude } = location.coords;
    const held = store.getState().position;
    // Unchanged coordinates keep the same object, so a comparison by identity sees no new
    // position.
    const isSame = held?.latitude === latitude && held.longitude === longitude;
    store.setState({ position: isSame ? held : { latitude, longitude }, error: null });
    deliver();
  }

  /** The phone's question itself takes the app out of the front: that must not lead to the next one. */
  async function ask(): Promise<boolean> {
    questions += 1;
    try {
      return (await requestForegroundPermission()).granted;
    } finally {
      questions -= 1;
      // Catches up with what was left aside during the question. If the app really went to the
      // background, this starts a new setUp, and the check after ask ends the current one.
      lookAtApp();
    }
  }

  async function listen(isCurrent: () => boolean): Promise<void> {
    const granted = await ask();
    if (!isCurrent()) return;
    if (!granted) throw new Error('Разрешите доступ к геопозиции в настройках телефона.');
    const areServicesOn = await hasServicesEnabled();
    if (!isCurrent()) return;
    if (!areServicesOn) throw new Error('Включите геолокацию в настройках телефона.');
    store.setState({ enabled: true });
    stopWatch = watchMapLocation(receive);
    // No known location is no failure: the watch already runs and will bring one.
    const known = await getLastMapLocation().catch(() => null);
    if (known && isCurrent()) receive(known);
  }

  async function setUp(): Promise<void> {
    setUpNumber += 1;
    const own = setUpNumber;
    const isCurrent = () => own === setUpNumber;
    // The old watch ends before anything is awaited, so two never run side by side.
    stopWatch();
    stopWatch = () => {};
    last = null;
    hasFailed = false;
    store.setState({ position: null, enabled: false });
    if (!isLive()) {
      // A request can't outlive the screen or the front. When the set-up does go on, an open
      // request stays open and the first usable fix answers it.
      cancel();
      return;
    }
    try {
      await listen(isCurrent);
    } catch (error) {
      if (!isCurrent()) return;
      hasFailed = true;
      cancel();
      store.setState({
        enabled: false,
        error: error instanceof Error ? error.message : 'Не удалось включить геопозицию.',
      });
    }
  }

  function changeLife(change: () => void): void {
    const before = isLive();
    change();
    // Only a real change counts: activating the screen while the app is in the background goes
    // from false to false and sets up nothing.
    if (isLive() !== before) void setUp();
  }

  function lookAtApp(): void {
    const activity = getAppActivity();
    if (activity === 'inactive' || questions > 0) return;
    changeLife(() => void (inFront = activity === 'active'));
  }

  return {
    store,
    cancel,
    setActive: (next: boolean) => changeLife(() => void (active = next)),
    setMapReady(next: boolean): void {
      mapReady = next;
      deliver();
    },
    locate(): void {
      if (!isLive() || store.getState().locating) return;
      store.setState({ locating: true, error: null });
      stopTimer = after(REQUEST_MS, () => {
        cancel();
        store.setState({ error: 'Позиция пока не определилась. Попробуйте ещё раз.' });
      });
      // A position already held answers at once, without waiting for the next fix.
      deliver();
      // After a failure no watch is running, so without a new set-up the request could only time
      // out.
      if (hasFailed) void setUp();
    },
    /** Follows the app's way to the background and back; returns what ends everything. */
    start(): () => void {
      const stopListening = subscribeAppActivity(lookAtApp);
      return () => {
        stopListening();
        changeLife(() => void (active = false));
      };
    },
  };
}
