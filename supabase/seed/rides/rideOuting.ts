/*
 * Turns a planned outing into a recorded track: the kind of way decides the course in metres
 * around its start, and `rideCourse` then rides it. Both draw from one `chance`, so the order of
 * draws shapes the result.
 */
import type { Position } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { between, type Chance } from './chance';
import { circuitLaps, forestLoop, roadLine, type CoursePoint } from './course';
import type { Outing, Way } from './habits';
import { roadNear } from './mapRoad';
import { METRES_PER_DEGREE, rideCourse } from './track';

const HOME = { east: 0, north: 0 };

function courseOf(way: Way, chance: Chance): CoursePoint[] {
  if (way.kind === 'laps') {
    // The longitude serves merely as a fixed angle in radians, so laps at one place always run
    // over the same ground.
    return circuitLaps(HOME, Math.round(way.laps * between(chance, 0.7, 1.2)), way.at.lng);
  }
  const side = ((way.side + between(chance, -25, 25)) * Math.PI) / 180;
  const round = { side, km: way.km * between(chance, 0.8, 1.2) };
  if (way.kind === 'loop') return forestLoop(HOME, round, chance);

  // A degree of longitude shrinks towards the pole: at latitude 60.3957 it is about 54,900 m.
  const lngMetres = METRES_PER_DEGREE * Math.cos((way.at.lat * Math.PI) / 180);
  const road = roadNear(way.at, way.roadKm * 1000).map(({ lat, lng }: Position) => ({
    north: (lat - way.at.lat) * METRES_PER_DEGREE,
    east: (lng - way.at.lng) * lngMetres,
  }));
  // `HOME` comes first because the nearest road may pass some way off.
  const there = roadLine([HOME, ...road]);
  return [...there, ...forestLoop(there.at(-1)!, round, chance), ...there.toReversed()];
}

/** The track of an outing; its times count from 0. */
export function rideOuting({ way, skill, everySeconds }: Outing, chance: Chance): TrackPoint[] {
  return rideCourse(courseOf(way, chance), { start: way.at, skill, everySeconds }, chance);
}
