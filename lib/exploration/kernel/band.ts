import { Clipper, ClipperOffset, EndType, JoinType, type Path64, type Paths64 } from 'clipper2-ts';

import type { Position } from '@/lib/track/geometry';

import { METRES_PER_DEGREE, onGrid } from './grid';
import { uniteAll } from './outline';
import type { Rest } from './rest';

/** What a rider sees to each side. */
const SIDE_M = 100;
/** Bends below this don't show in a band of 200 m. */
const TOLERANCE_M = 5;
const ROUNDING_M = 1.5;
/** Grid steps, about metres: a third of the corners lie closer to the line between the others. */
const OUTLINE_TOLERANCE = 2;

/** Short pieces make the band of many laps in half the time of long ones. */
const PIECE_POINTS = 50;
const SIMPLIFIED_AT_ONCE = 1000;

const CM_PER_DEGREE = METRES_PER_DEGREE * 100;

/** A plane in centimetres around the line's middle. */
function planeOf(line: readonly Position[]) {
  const { lat, lng } = line[line.length >> 1]!;
  const perLng = CM_PER_DEGREE * Math.cos((lat * Math.PI) / 180);
  return {
    toPlane: (position: Position) => ({
      x: Math.round((position.lng - lng) * perLng),
      y: Math.round((position.lat - lat) * CM_PER_DEGREE),
    }),
    toEarth: ({ x, y }: Path64[number]) => ({
      lng: lng + x / perLng,
      lat: lat + y / CM_PER_DEGREE,
    }),
  };
}

/** Pieces follow each other without a gap: the last point of one begins the next. */
function* piecesOf<Point>(line: readonly Point[], length: number): Generator<Point[]> {
  for (let start = 0; start === 0 || start < line.length - 1; start += length - 1) {
    yield line.slice(start, start + length);
  }
}

function straighten(line: readonly Position[]): Position[] {
  const { toPlane, toEarth } = planeOf(line);
  return Clipper.ramerDouglasPeucker(line.map(toPlane), TOLERANCE_M * 100).map(toEarth);
}

function bandOf(line: readonly Position[]): Paths64 {
  const { toPlane, toEarth } = planeOf(line);
  const offset = new ClipperOffset(2, ROUNDING_M * 100);
  offset.addPath(line.map(toPlane), JoinType.Round, EndType.Round);
  const band: Paths64 = [];
  offset.execute(SIDE_M * 100, band);
  return band.map((ring) =>
    ring.map((point) => {
      const { lng, lat } = toEarth(point);
      return onGrid(lng, lat);
    }),
  );
}

/** The land that opens along unbroken lines. */
export async function bandAround(lines: readonly Position[][], rest: Rest): Promise<Paths64> {
  const bands: Paths64[] = [];
  for (const line of lines) {
    const simple: Position[] = [];
    for (const piece of piecesOf(line, SIMPLIFIED_AT_ONCE)) {
      simple.push(...straighten(piece).slice(simple.length > 0 ? 1 : 0));
      await rest();
    }
    for (const piece of piecesOf(simple, PIECE_POINTS)) {
      bands.push(bandOf(piece));
      await rest();
    }
  }
  return Clipper.simplifyPaths(await uniteAll(bands, rest), OUTLINE_TOLERANCE);
}
