/*
 * Draws the picked place on a map from two sources: its boundary as a dashed line, and its centre
 * as a dot with the name. The source and layer ids all start with the given id, so each use on the
 * same map needs its own.
 */
import type { Feature, Point } from 'geojson';

import { CircleLayer } from '@/components/map/CircleLayer';
import { LineLayer } from '@/components/map/LineLayer';
import { ShapeSource } from '@/components/map/ShapeSource';
import { SymbolLayer } from '@/components/map/SymbolLayer';
import type { ExplorationPlace } from '@/lib/exploration/records';

import { PICKED_PLACE } from './explorationColors';

const INK = '#14241E';
/**
 * Dash lengths count in line widths: at width 3, [2, 1] gives dashes of 6 pixels and gaps of 3.
 */
const EDGE = {
  lineColor: PICKED_PLACE,
  lineWidth: 3,
  lineDasharray: [2, 1],
  lineEmissiveStrength: 1,
};
const DOT = {
  circleRadius: 8,
  circleColor: PICKED_PLACE,
  circleStrokeColor: INK,
  circleStrokeWidth: 2,
  circleEmissiveStrength: 1,
};

/** The golden boundary of the place that the rider has picked. */
export function PickedPlaceLayers({ id, place }: { id: string; place: ExplorationPlace }) {
  const center: Feature<Point> = {
    type: 'Feature',
    geometry: { type: 'Point', coordinates: place.center },
    properties: {},
  };
  // The offset counts in ems, so 1.5 at size 14 moves the name 21 pixels down, clear of the dot,
  // which reaches 8 + 2 = 10 pixels from its centre.
  const name = {
    textField: place.name,
    textSize: 14,
    textOffset: [0, 1.5],
    textColor: INK,
    textHaloColor: '#FFFFFF',
    textHaloWidth: 2,
    textEmissiveStrength: 1,
  };
  return (
    <>
      <ShapeSource id={`${id}-selected`} shape={place.boundary}>
        <LineLayer id={`${id}-selected-edge`} style={EDGE} />
      </ShapeSource>
      <ShapeSource id={`${id}-selected-center`} shape={center}>
        <CircleLayer id={`${id}-selected-dot`} style={DOT} />
        <SymbolLayer id={`${id}-selected-name`} style={name} />
      </ShapeSource>
    </>
  );
}
