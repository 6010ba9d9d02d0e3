import type {
  ExplorationActivity,
  ExplorationCatalog,
  ExplorationCoverage,
  ExplorationSnapshot,
} from '../records';
import { deriveActivity } from './activity';
import { fogAround, type ExplorationFog } from './fog';
import { createRest } from './rest';
import type { ExplorationTrack } from './route';
import { buildExplorationSnapshot } from './snapshot';

/** `guard` throws once the work isn't wanted any more, and its failure passes through. */
export interface ExplorationKernel {
  deriveActivity(
    track: ExplorationTrack,
    catalog: ExplorationCatalog,
    guard: () => void,
  ): Promise<ExplorationActivity>;
  buildExplorationSnapshot(
    activities: readonly ExplorationActivity[],
    catalog: ExplorationCatalog,
    guard: () => void,
    previous?: ExplorationSnapshot | null,
  ): Promise<ExplorationSnapshot>;
  explorationFog(coverage: ExplorationCoverage): ExplorationFog | null;
}

/** Often enough to hear soon that the work isn't wanted, seldom enough to lose no time. */
const WORK_MS = 50;

/**
 * All geometry of exploration. It runs in runtimes that have the language and timers and nothing
 * else, so nothing in this folder may import what touches a device, a browser or Node.
 */
export function createExplorationKernel(): ExplorationKernel {
  return {
    deriveActivity: (track, catalog, guard) =>
      deriveActivity(track, catalog, createRest(guard, WORK_MS)),
    buildExplorationSnapshot: (activities, catalog, guard, previous = null) =>
      buildExplorationSnapshot(activities, catalog, createRest(guard, WORK_MS), previous),
    explorationFog: fogAround,
  };
}
