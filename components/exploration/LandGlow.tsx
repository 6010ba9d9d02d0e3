import { LineLayer } from '@/components/map/LineLayer';
import { ShapeSource } from '@/components/map/ShapeSource';
import type { ExplorationCoverage } from '@/lib/exploration/records';

import { OPEN_LAND } from './explorationColors';

const GLOW = {
  lineColor: OPEN_LAND,
  lineWidth: 6,
  lineBlur: 6,
  lineOpacity: 0.45,
  lineJoin: 'round',
  lineEmissiveStrength: 1,
} as const;
const TRAIL = { ...GLOW, lineWidth: 1.5, lineBlur: 0, lineOpacity: 0.9 } as const;

/** From here on the gap in the fog is wide enough to be seen. */
const SEEN_FROM_ZOOM = 11;

/** Lets explored land shine from afar, where its gap in the fog is thinner than a hair. */
export function LandGlow({ id, coverage }: { id: string; coverage: ExplorationCoverage }) {
  return (
    <ShapeSource id={id} shape={coverage}>
      <LineLayer id={`${id}-glow`} maxZoomLevel={SEEN_FROM_ZOOM} style={GLOW} />
      <LineLayer id={`${id}-trail`} maxZoomLevel={SEEN_FROM_ZOOM} style={TRAIL} />
    </ShapeSource>
  );
}
