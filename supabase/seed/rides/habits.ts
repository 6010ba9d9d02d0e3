import type { Position } from '@/lib/track/geometry';

/* Who rides where and when. Riders have the numbers of `01_riders.sql`; the first is the demo account. */

export type Way =
  /** A round through the woods; `side` is where they begin, in degrees from north. */
  | { kind: 'loop'; at: Position; side: number; km: number }
  /** Laps of a motocross track. */
  | { kind: 'laps'; at: Position; laps: number }
  /** By road to the woods, a round there, and back. */
  | { kind: 'tour'; at: Position; side: number; roadKm: number; km: number };

const YUKKI: Way = { kind: 'laps', at: { lat: 60.0826, lng: 30.2107 }, laps: 14 };
const BUGRY: Way = { kind: 'laps', at: { lat: 60.0495, lng: 30.4111 }, laps: 18 };
const SOSNOVO: Way = { kind: 'laps', at: { lat: 60.5105, lng: 30.2027 }, laps: 12 };
const VYRITSA: Way = { kind: 'loop', at: { lat: 59.4078, lng: 30.3481 }, side: 100, km: 72 };
const GARBOLOVO: Way = { kind: 'loop', at: { lat: 60.3413, lng: 30.4955 }, side: 60, km: 55 };
const MGA: Way = { kind: 'loop', at: { lat: 59.75, lng: 31.0667 }, side: 170, km: 62 };
const ROSHCHINO: Way = { kind: 'loop', at: { lat: 60.2519, lng: 29.6085 }, side: 300, km: 45 };
const VESHCHEVO: Way = { kind: 'loop', at: { lat: 60.7311, lng: 29.1831 }, side: 260, km: 55 };
const LARIONOVO: Way = { kind: 'loop', at: { lat: 60.975, lng: 30.16 }, side: 190, km: 18 };
const TO_THE_NORTH: Way = {
  kind: 'tour',
  at: { lat: 60.3957, lng: 30.3542 },
  side: 250,
  roadKm: 32,
  km: 34,
};

interface Habit {
  rider: number;
  /** How long ago the rider began. */
  weeks: number;
  /** Weeks at home, counted back from this one. */
  missed?: readonly number[];
  /** Around 1; more is faster. */
  skill: number;
  /** Came back from this one just before the seeding. */
  today?: Way;
  /** `day` counts from Monday, `hour` in Moscow; the ways take turns. */
  outings: readonly { day: number; hour: number; everyWeeks: number; ways: readonly Way[] }[];
}

const HABITS: readonly Habit[] = [
  {
    rider: 1,
    weeks: 27,
    missed: [11, 20],
    skill: 1,
    today: GARBOLOVO,
    outings: [
      { day: 2, hour: 18.5, everyWeeks: 2, ways: [YUKKI, BUGRY] },
      {
        day: 5,
        hour: 10.2,
        everyWeeks: 1,
        ways: [VYRITSA, MGA, ROSHCHINO, TO_THE_NORTH, GARBOLOVO],
      },
      { day: 6, hour: 11.6, everyWeeks: 3, ways: [SOSNOVO, ROSHCHINO] },
    ],
  },
  {
    rider: 2,
    weeks: 12,
    skill: 1.2,
    outings: [
      { day: 3, hour: 17.8, everyWeeks: 2, ways: [GARBOLOVO] },
      { day: 6, hour: 9.5, everyWeeks: 1, ways: [GARBOLOVO, MGA] },
    ],
  },
  {
    rider: 3,
    weeks: 14,
    missed: [5],
    skill: 1.15,
    outings: [{ day: 5, hour: 9, everyWeeks: 1, ways: [TO_THE_NORTH, GARBOLOVO, VESHCHEVO] }],
  },
  {
    rider: 4,
    weeks: 5,
    skill: 0.75,
    outings: [{ day: 6, hour: 13, everyWeeks: 1, ways: [BUGRY] }],
  },
  {
    rider: 5,
    weeks: 10,
    missed: [3, 4],
    skill: 1,
    outings: [{ day: 5, hour: 12.4, everyWeeks: 1, ways: [YUKKI, VYRITSA] }],
  },
  {
    rider: 6,
    weeks: 11,
    skill: 1.05,
    outings: [{ day: 5, hour: 10.7, everyWeeks: 1, ways: [VESHCHEVO] }],
  },
  {
    rider: 7,
    weeks: 8,
    skill: 1.25,
    outings: [
      { day: 1, hour: 18, everyWeeks: 1, ways: [BUGRY] },
      { day: 3, hour: 18, everyWeeks: 1, ways: [YUKKI] },
    ],
  },
  {
    rider: 8,
    weeks: 6,
    skill: 0.7,
    outings: [{ day: 6, hour: 12, everyWeeks: 2, ways: [LARIONOVO] }],
  },
];

export interface Outing extends Pick<Habit, 'rider' | 'skill'> {
  /** Between two points of the track. */
  everySeconds: number;
  /** The same for the same outing, however many others there are. */
  number: number;
  way: Way;
  /** Epoch ms; null for the ride that has only just ended. */
  startMs: number | null;
}

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const WEEK = 7 * DAY;
/** When the first Monday after 1970 began in Moscow. */
const MONDAY = 4 * DAY - 3 * HOUR;
/** By then everybody is back. */
const LONGEST = 8 * HOUR;

/** A newcomer waits for every point, and looks closely at the demo rider's latest rides only. */
function pointInterval(rider: number, week: number, way: Way): number {
  if (rider === 1 && week < 4) return 2;
  return way.kind === 'laps' ? 4 : 8;
}

/** All rides up to now. */
export function outingsUntil(nowMs: number): Outing[] {
  const thisMonday = Math.floor((nowMs - MONDAY) / WEEK) * WEEK + MONDAY;
  const rides: Outing[] = [];
  for (const { weeks, missed = [], today, outings, ...rider } of HABITS) {
    const add = (week: number, place: number, way: Way, startMs: number | null) =>
      rides.push({
        ...rider,
        number: rider.rider * 1000 + week * 10 + place,
        everySeconds: pointInterval(rider.rider, week, way),
        way,
        startMs,
      });
    if (today) add(0, 9, today, null);
    for (let week = 0; week < weeks; week += 1) {
      outings.forEach(({ day, hour, everyWeeks, ways }, place) => {
        const startMs = thisMonday - week * WEEK + day * DAY + hour * HOUR;
        const happens = week % everyWeeks === 0 && !missed.includes(week);
        if (!happens || startMs > nowMs - LONGEST) return;
        add(week, place, ways[(week / everyWeeks) % ways.length]!, startMs);
      });
    }
  }
  return rides;
}
