import { UNEXPLORED_WORLD, type ExplorationFog } from './kernel/fog';
import type { ExplorationCoverage } from './records';

export { UNEXPLORED_WORLD, type ExplorationFog };

/** Snapshots never change, so each coverage has its fog for as long as somebody holds it. */
const computations = new WeakMap<ExplorationCoverage, Promise<ExplorationFog | null>>();
const fogs = new WeakMap<ExplorationCoverage, ExplorationFog | null>();

async function compute(coverage: ExplorationCoverage): Promise<ExplorationFog | null> {
  const { buildMaskInBackground } = await import('./compute/background');
  const fog = await buildMaskInBackground(coverage);
  fogs.set(coverage, fog);
  return fog;
}

/** The world but for the explored land. Null: there is no fog left to draw. */
export function explorationMask(
  coverage: ExplorationCoverage | null,
): Promise<ExplorationFog | null> {
  if (!coverage) return Promise.resolve(UNEXPLORED_WORLD);
  const known = computations.get(coverage);
  if (known) return known;
  const computation = compute(coverage);
  computations.set(coverage, computation);
  computation.catch(() => {
    if (computations.get(coverage) === computation) computations.delete(coverage);
  });
  return computation;
}

/** The fog that is already known; `undefined` while it still has to be computed. */
export function preparedExplorationMask(
  coverage: ExplorationCoverage | null,
): ExplorationFog | null | undefined {
  return coverage ? fogs.get(coverage) : UNEXPLORED_WORLD;
}
