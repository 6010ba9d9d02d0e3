import { bearingBetween } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { between, createDrift, type Chance } from './chance';
import { STEP_M, type CoursePoint, type Surface } from './course';

/* How a motorcycle takes a course, and what a phone records of it. */

export const METRES_PER_DEGREE = 111_195;

/** Metres a second where nothing is in the way. */
const PACE: Record<Surface, number> = { road: 18, track: 10.5, trail: 5.6, lap: 12 };
/** How much the pace goes up and down by itself. */
const SWAY: Record<Surface, number> = { road: 0.08, track: 0.3, trail: 0.42, lap: 0.2 };
/** Metres a second squared: sideways in a bend, when braking, when opening the throttle. */
const GRIP = 2.4;
const BRAKING = 3;
const THROTTLE = 2;
const CRAWL = 0.8;

/** Waves over the land: metres long, metres high, and the way they run. */
const HILLS = [
  [7300, 15, 0.4], [2900, 9, 1.9], [1300, 6, 2.7], [610, 3, 1.1], [270, 1.2, 0.2],
] as const; // prettier-ignore

function heightAt(lat: number, lng: number): number {
  const north = lat * METRES_PER_DEGREE;
  const east = lng * METRES_PER_DEGREE * Math.cos((lat * Math.PI) / 180);
  return HILLS.reduce((height, [length, rise, way]) => {
    const along = north * Math.cos(way) + east * Math.sin(way);
    return height + rise * Math.sin((2 * Math.PI * along) / length);
  }, 58);
}

/** What happens on the way: a pause, a look around with the recording on, or a lost signal. */
type Event = { kind: 'pause' | 'look' | 'silence'; seconds: number };

function planEvents(length: number, chance: Chance): Map<number, Event> {
  const events = new Map<number, Event>();
  let index = 0;
  for (;;) {
    index += Math.round(between(chance, 4000, 11_000) / STEP_M);
    if (index > length - 200) return events;
    const kind = chance();
    if (kind < 0.4) events.set(index, { kind: 'pause', seconds: between(chance, 120, 900) });
    else if (kind < 0.85) events.set(index, { kind: 'look', seconds: between(chance, 15, 70) });
    else events.set(index, { kind: 'silence', seconds: between(chance, 32, 80) });
  }
}

/** Metres a second at each point: a rider brakes before a bend and speeds up after it. */
function speedsOn(
  course: readonly CoursePoint[],
  events: ReadonlyMap<number, Event>,
  skill: number,
  chance: Chance,
): Float64Array {
  const mood = createDrift(chance);
  const speeds = new Float64Array(course.length);
  for (let index = 0; index < course.length; index += 1) {
    const [a, b, c] = [course[index - 2], course[index]!, course[index + 2]];
    let limit = PACE[b.surface] * skill * (1 + SWAY[b.surface] * mood((index * STEP_M) / 190));
    if (a && c) {
      const before = Math.atan2(b.east - a.east, b.north - a.north);
      const after = Math.atan2(c.east - b.east, c.north - b.north);
      const turn = Math.abs(Math.atan2(Math.sin(after - before), Math.cos(after - before)));
      limit = Math.min(limit, Math.sqrt((GRIP * skill * 2 * STEP_M) / Math.max(turn, 0.01)));
    } else {
      limit = CRAWL;
    }
    const event = events.get(index);
    speeds[index] = event && event.kind !== 'silence' ? CRAWL : Math.max(limit, CRAWL);
  }
  const follow = (from: number, to: number, change: number) => {
    const reachable = Math.sqrt(speeds[from]! ** 2 + 2 * change * STEP_M);
    speeds[to] = Math.min(speeds[to]!, reachable);
  };
  for (let index = course.length - 1; index > 0; index -= 1) follow(index, index - 1, BRAKING);
  for (let index = 1; index < course.length; index += 1) follow(index - 1, index, THROTTLE);
  return speeds;
}

export interface RideOptions {
  /** Where the course begins. */
  start: { lat: number; lng: number };
  /** Around 1; more is faster. */
  skill: number;
  /** Between two points of the track. */
  everySeconds: number;
}

/** The ride's track; its times count from 0. */
export function rideCourse(
  course: readonly CoursePoint[],
  { start, skill, everySeconds }: RideOptions,
  chance: Chance,
): TrackPoint[] {
  const events = planEvents(course.length, chance);
  const speeds = speedsOn(course, events, skill, chance);
  const [errorEast, errorNorth, errorHeight, doubt] = [1, 2, 3, 4].map(() => createDrift(chance));
  const lngMetres = METRES_PER_DEGREE * Math.cos((start.lat * Math.PI) / 180);
  const track: TrackPoint[] = [];
  let seconds = 0;
  let nextFix = 0;
  let resumed = false;

  const fix = (point: CoursePoint, speed: number) => {
    const woods = point.surface === 'trail' ? 2 : 1;
    const lat =
      start.lat + (point.north + woods * 1.4 * errorNorth!(nextFix / 17)) / METRES_PER_DEGREE;
    const lng = start.lng + (point.east + woods * 1.4 * errorEast!(nextFix / 17)) / lngMetres;
    const last = track.at(-1);
    track.push({
      lat: Number(lat.toFixed(6)),
      lng: Number(lng.toFixed(6)),
      alt: Number((heightAt(lat, lng) + errorHeight!(nextFix / 90)).toFixed(1)),
      speed: Number((speed * 3.6).toFixed(1)),
      bearing: last ? Math.round(bearingBetween(last, { lat, lng })) % 360 : 0,
      accuracy: Number((3.5 * woods + 2 * doubt!(nextFix / 40)).toFixed(1)),
      timestamp: Math.round(nextFix * 1000),
      ...(resumed && { segmentStart: true }),
    });
    resumed = false;
    nextFix += everySeconds;
  };

  course.forEach((point, index) => {
    const speed = speeds[index]!;
    while (nextFix <= seconds) fix(point, speed);
    const event = events.get(index);
    if (event?.kind === 'look') {
      while (nextFix <= seconds + event.seconds) fix(point, 0);
    } else if (event) {
      nextFix = seconds + event.seconds;
      resumed = event.kind === 'pause';
    }
    // Without a signal the rider rides on.
    if (event && event.kind !== 'silence') seconds += event.seconds;
    seconds += STEP_M / speed;
  });
  return track;
}
