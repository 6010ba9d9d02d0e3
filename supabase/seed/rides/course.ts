import { between, createDrift, type Chance } from './chance';

/*
 * The ways that rides take, as points a few metres apart: winding ones through the woods, laps of a
 * motocross track, and roads as the base map has them. All of it is in metres east and north of the
 * ride's start.
 */

export type Surface = 'road' | 'track' | 'trail' | 'lap';

export interface CoursePoint {
  east: number;
  north: number;
  surface: Surface;
}

type Place = Pick<CoursePoint, 'east' | 'north'>;

export const STEP_M = 6;

/** How far a way swings from its aim, in radians, and over how many metres it does. */
const WINDING = { track: [0.6, 190], trail: [0.95, 55] } as const;
const BROAD_SWING = [1.05, 620] as const;
/** Sharper no motorcycle turns at speed. */
const MOST_TURN = 0.5;
const ARRIVED_M = 40;

/** Rides towards each aim in turn, as a path in the woods would lead there. */
function wander(
  from: Place,
  aims: readonly Place[],
  surfaceAt: (metres: number) => 'track' | 'trail',
  chance: Chance,
): CoursePoint[] {
  const swing = createDrift(chance);
  const broadSwing = createDrift(chance);
  const course: CoursePoint[] = [];
  let { east, north } = from;
  let heading = Math.atan2(aims[0]!.east - east, aims[0]!.north - north);
  for (const aim of aims) {
    while (Math.hypot(aim.east - east, aim.north - north) > ARRIVED_M) {
      const metres = course.length * STEP_M;
      const surface = surfaceAt(metres);
      const [width, length] = WINDING[surface];
      const wanted =
        Math.atan2(aim.east - east, aim.north - north) +
        width * swing(metres / length) +
        BROAD_SWING[0] * broadSwing(metres / BROAD_SWING[1]);
      const turn = Math.atan2(Math.sin(wanted - heading), Math.cos(wanted - heading));
      heading += Math.max(-MOST_TURN, Math.min(MOST_TURN, turn));
      east += STEP_M * Math.sin(heading);
      north += STEP_M * Math.cos(heading);
      course.push({ east, north, surface });
    }
  }
  return course;
}

/** A round through the woods on that side of `start`, back to where it began. */
export function forestLoop(
  start: Place,
  { km, side }: { km: number; side: number },
  chance: Chance,
): CoursePoint[] {
  // Paths are that much longer than the straight lines between their aims.
  const radius = (km * 1000) / (2 * Math.PI * 1.7);
  const middle = {
    east: start.east + radius * Math.sin(side),
    north: start.north + radius * Math.cos(side),
  };
  const turns = chance() < 0.5 ? 1 : -1;
  const count = Math.round(between(chance, 7, 12));
  const aims = Array.from({ length: count - 1 }, (_, index) => {
    const angle = side + Math.PI + (turns * 2 * Math.PI * (index + 1)) / count;
    const reach = radius * between(chance, 0.25, 1.4);
    return {
      east: middle.east + reach * Math.sin(angle),
      north: middle.north + reach * Math.cos(angle),
    };
  });
  const change = createDrift(chance);
  return wander(
    start,
    [...aims, start],
    (metres) => (change(metres / 1500) > -0.15 ? 'trail' : 'track'),
    chance,
  );
}

/** A line through all these places, without corners. */
function smoothLine(places: readonly Place[], surface: Surface, closed: boolean): CoursePoint[] {
  const at = (index: number) =>
    closed
      ? places[(index + places.length) % places.length]!
      : places[Math.max(0, Math.min(places.length - 1, index))]!;
  const line: CoursePoint[] = [{ ...at(0), surface }];
  for (let index = 0; index < places.length - (closed ? 0 : 1); index += 1) {
    const [a, b, c, d] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    // The curve is quicker where its places lie far apart, so it is walked in small steps.
    const steps = Math.ceil(Math.hypot(c.east - b.east, c.north - b.north));
    for (let step = 0; step < steps; step += 1) {
      const t = step / steps;
      const blend = (p: number, q: number, r: number, s: number) =>
        q + 0.5 * t * (r - p + t * (2 * p - 5 * q + 4 * r - s + t * (3 * (q - r) + s - p)));
      const east = blend(a.east, b.east, c.east, d.east);
      const north = blend(a.north, b.north, c.north, d.north);
      const last = line.at(-1)!;
      if (Math.hypot(east - last.east, north - last.north) < STEP_M) continue;
      line.push({ east, north, surface });
    }
  }
  return line;
}

export const roadLine = (places: readonly Place[]) => smoothLine(places, 'road', false);

/** A motocross track of some 1.7 km: straights, hairpins and a row of jumps, in tens of metres. */
const CIRCUIT = [
  [0, 0], [16, 1], [30, -1], [35, 4], [30, 8], [14, 6], [9, 10], [14, 14], [29, 12], [34, 17],
  [30, 22], [18, 20], [12, 24], [2, 23], [-4, 18], [1, 13], [-1, 8], [-6, 4],
] as const; // prettier-ignore

export function circuitLaps(start: Place, laps: number, side: number): CoursePoint[] {
  const places = CIRCUIT.map(([x, y]) => ({
    east: start.east + 10 * (x * Math.sin(side) + y * Math.cos(side)),
    north: start.north + 10 * (x * Math.cos(side) - y * Math.sin(side)),
  }));
  const lap = smoothLine(places, 'lap', true);
  return Array.from({ length: laps }, () => lap).flat();
}
