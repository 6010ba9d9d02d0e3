import type { Feature, FeatureCollection, LineString } from 'geojson';

import { isFigure } from '@/lib/history/rideFigures';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { isBreak } from './playback';
import { speedStepColor, UNKNOWN_SPEED_COLOR } from './speedColors';

type SpeedPiece = Feature<LineString, { color: string }>;

export interface SpeedRoute {
  /** A line for each stretch of one colour: neighbours share a point, breaks stay open. */
  shape: FeatureCollection<LineString, { color: string }>;
  /** The top of the colour scale in km/h. */
  maxSpeed: number;
  hasUnknownSpeed: boolean;
}

/** The fastest speed, rounded up to the next ten. */
export function speedScaleTop(points: readonly TrackPoint[]): number {
  let fastest = 0;
  for (const { speed } of points) if (isFigure(speed)) fastest = Math.max(fastest, speed);
  return Math.max(10, Math.ceil(fastest / 10) * 10);
}

/** The track cut at its breaks. */
export function unbrokenLines(points: readonly TrackPoint[]): TrackPoint[][] {
  const lines: TrackPoint[][] = [];
  let last: TrackPoint | undefined;
  for (const point of points) {
    if (last && !isBreak(last, point)) lines.at(-1)!.push(point);
    else lines.push([point]);
    last = point;
  }
  return lines;
}

/** The playable points as a line coloured by speed. `lines` may be thinned out before. */
export function speedRoute(
  points: readonly TrackPoint[],
  lines: readonly (readonly TrackPoint[])[] = unbrokenLines(points),
): SpeedRoute {
  const maxSpeed = speedScaleTop(points);
  const pieces: SpeedPiece[] = [];
  for (const line of lines) {
    let piece: SpeedPiece | undefined;
    for (let index = 1; index < line.length; index += 1) {
      const from = line[index - 1]!;
      const to = line[index]!;
      if (from.lat === to.lat && from.lng === to.lng) continue;
      const color =
        isFigure(from.speed) && isFigure(to.speed)
          ? speedStepColor(from.speed / 2 + to.speed / 2, maxSpeed)
          : UNKNOWN_SPEED_COLOR;
      if (piece?.properties.color === color) {
        piece.geometry.coordinates.push([to.lng, to.lat]);
      } else {
        piece = pieceOf(color, from, to);
        pieces.push(piece);
      }
    }
  }
  return {
    shape: { type: 'FeatureCollection', features: pieces },
    maxSpeed,
    hasUnknownSpeed: pieces.some(({ properties }) => properties.color === UNKNOWN_SPEED_COLOR),
  };
}

function pieceOf(color: string, from: TrackPoint, to: TrackPoint): SpeedPiece {
  return {
    type: 'Feature',
    properties: { color },
    geometry: {
      type: 'LineString',
      coordinates: [
        [from.lng, from.lat],
        [to.lng, to.lat],
      ],
    },
  };
}
