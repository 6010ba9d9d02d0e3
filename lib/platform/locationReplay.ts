import type { Fix } from './location.types';
import { planReplay, type ReplayPoint } from './trackReplay';

/**
 * A development switch of the web build: a recorded track takes the place of the device's GPS, so
 * that a ride can be ridden at the desk. In the browser's console, or from a test in the page:
 *
 *   await velqReplay.start('/tracks/ride.gpx', 4)   // the address or the text of a GPX file
 *   velqReplay.stop()
 *
 * The second value makes the rider faster, up to 130 km/h. Between two segments of the track GPS is
 * silent. The replay goes on after a reload of the page and ends with its tab.
 */
interface Replay {
  gpx: string;
  speed: number;
  startedAtMs: number;
}

const STORED = 'velq-replay';

let plan: { startedAtMs: number; poseAt: ReturnType<typeof planReplay> } | null = null;
let onSwitch: () => void = () => undefined;

function parseGpx(text: string): ReplayPoint[] {
  const track = new DOMParser().parseFromString(text, 'application/xml');
  const points = [...track.getElementsByTagName('trkpt')].map((point, index) => {
    const value = (name: string) => point.getElementsByTagName(name)[0]?.textContent?.trim();
    const altitude = value('ele');
    const time = value('time');
    return {
      latitude: Number(point.getAttribute('lat')),
      longitude: Number(point.getAttribute('lon')),
      altitude: altitude ? Number(altitude) : null,
      timeMs: time ? Date.parse(time) : null,
      afterSilence: index > 0 && point === point.parentNode?.querySelector('trkpt'),
    };
  });
  if (points.length === 0) throw new Error('This is no GPX file with track points');
  return points;
}

function apply(replay: Replay): void {
  const poseAt = planReplay(parseGpx(replay.gpx), replay.speed);
  plan = { startedAtMs: replay.startedAtMs, poseAt };
}

async function start(source: string, speed = 1): Promise<void> {
  const gpx = source.trimStart().startsWith('<') ? source : await (await fetch(source)).text();
  const replay: Replay = { gpx, speed, startedAtMs: Date.now() };
  apply(replay);
  sessionStorage.setItem(STORED, JSON.stringify(replay));
  onSwitch();
}

function stop(): void {
  plan = null;
  sessionStorage.removeItem(STORED);
  onSwitch();
}

/** Puts the switch into the page; `listener` hears when a replay begins or ends. */
export function installReplay(listener: () => void): void {
  onSwitch = listener;
  const stored = sessionStorage.getItem(STORED);
  if (stored) apply(JSON.parse(stored) as Replay);
  Object.assign(window, { velqReplay: { start, stop } });
}

export function isReplaying(): boolean {
  return plan !== null;
}

export function replayedFix(): Fix | null {
  const timestamp = Date.now();
  const pose = plan?.poseAt(timestamp - plan.startedAtMs);
  return pose ? { ...pose, timestamp } : null;
}
