/*
 * Draws a nearly black fill over the unexplored world, computed asynchronously from the coverage
 * in the exploration store. Each result is kept with the coverage and owner it was made for, and
 * is drawn only while both still match. Until then a mask prepared earlier stands in, or else the
 * fog over the whole world.
 */
import { useEffect, useState } from 'react';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { ensureExploration } from '@/lib/exploration/exploration';
import {
  explorationMask,
  preparedExplorationMask,
  UNEXPLORED_WORLD,
  type ExplorationFog,
} from '@/lib/exploration/explorationMask';
import { useExplorationStore } from '@/lib/exploration/explorationStore';
import type { ExplorationCoverage } from '@/lib/exploration/records';

import { FillLayer } from './FillLayer';
import { ShapeSource } from './ShapeSource';

interface ComputedFog {
  coverage: ExplorationCoverage | null;
  owner: string | null;
  fog: ExplorationFog | null;
}

const NEARLY_BLACK = {
  fillColor: '#030303',
  fillOpacity: 0.97,
  fillEmissiveStrength: 1,
  fillAntialias: true,
} as const;

/** The fog over the parts of the world where the rider hasn't been. */
export function ExplorationMask() {
  // Null, not undefined: before the first result `computed?.owner` is undefined, and must not pass
  // for a match below.
  const owner = useSocialAuthIdentity() ?? null;
  // Coverage that belongs to another account counts as none, so it isn't shown after a change of
  // rider.
  const coverage = useExplorationStore(({ owner: of, snapshot }) =>
    owner !== null && of === owner ? (snapshot?.coverage ?? null) : null,
  );
  const [computed, setComputed] = useState<ComputedFog | null>(null);

  useEffect(() => {
    void ensureExploration();
  }, [owner]);

  useEffect(() => {
    let shown = true;
    explorationMask(coverage).then(
      (fog) => {
        if (shown) setComputed({ coverage, owner, fog });
      },
      // Until it can be computed the whole world stays in the fog.
      () => {},
    );
    return () => {
      // A result that comes after the coverage or owner changed is dropped.
      shown = false;
    };
  }, [coverage, owner]);

  const isCurrent = computed?.owner === owner && computed.coverage === coverage;
  const prepared = isCurrent ? computed.fog : preparedExplorationMask(coverage);
  // Undefined means that no mask is ready yet, while null is an answer: there is no fog to draw.
  const fog = prepared === undefined ? UNEXPLORED_WORLD : prepared;
  if (!fog) return null;
  return (
    <ShapeSource id="velq-unexplored" shape={fog}>
      <FillLayer id="velq-unexplored-fill" aboveLayerID="continent-label" style={NEARLY_BLACK} />
    </ShapeSource>
  );
}
