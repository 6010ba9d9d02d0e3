import type { ExplorationContribution, ExplorationMeta } from './cache';
import { parseCatalogCooperatively } from './parseCatalogCooperatively';
import { finite, string } from './parsers';
import {
  EMPTY_CATALOG,
  NO_CATALOG_VERSION,
  type ExplorationActivity,
  type ExplorationCatalog,
} from './records';
import type { RefreshRun } from './refreshRun';
import {
  isConfirmed,
  listServerActivities,
  putHealthActivity,
  readServerCatalog,
  readServerState,
  type ExplorationServerState,
} from './serverHistory';

/** What a refresh has learnt from the server. */
export interface ServerHistory {
  state: ExplorationServerState;
  /** The very records that the server has just listed. */
  listed: Map<string, ExplorationActivity | null>;
}

/** The catalog is large: it is asked for only when the server may have another one. */
export async function refreshCatalog(
  { owner, guard, show }: RefreshRun,
  held: ExplorationCatalog,
  meta: ExplorationMeta | null,
  state: ExplorationServerState,
): Promise<{ catalog: ExplorationCatalog; checkedRevision: number | undefined }> {
  const checkedRevision = meta?.catalogCheckedRevision;
  const mayDiffer =
    checkedRevision !== state.revision &&
    (!isConfirmed(state) || state.snapshot?.catalogVersion !== held.version);
  if (held.version !== NO_CATALOG_VERSION && !mayDiffer) {
    return { catalog: held, checkedRevision };
  }
  show({ status: 'Загружаем границы мест' });
  const answer = await readServerCatalog(owner);
  guard();
  const read = async () => {
    if (answer === null) return EMPTY_CATALOG;
    if (string(answer.version) === held.version) return held;
    return parseCatalogCooperatively(answer, guard);
  };
  return { catalog: await read(), checkedRevision: state.revision };
}

/** A change of this device that the server hasn't accepted yet stands against what it lists. */
function mergeListed(
  held: ExplorationContribution | undefined,
  listed: ExplorationContribution,
): ExplorationContribution {
  if (!held?.dirty) return listed;
  if (held.revision === listed.revision) return held;
  const isNewer = Date.parse(held.updatedAt) > Date.parse(listed.updatedAt);
  const yields = listed.deletedReason === 'consent' || !held.restore || !isNewer;
  return listed.deleted && yields ? listed : { ...held, revision: listed.revision };
}

/** Reads all activities, which must not change meanwhile, and merges them into the run's. */
export async function mergeServerActivities(
  { owner, guard, contributions, keep, show }: RefreshRun,
  state: ExplorationServerState,
): Promise<ServerHistory['listed']> {
  const all = await listServerActivities(owner, contributions, guard, (count) =>
    show({ status: `Загружаем историю · ${count} активностей` }),
  );
  const { revision } = await readServerState(owner, state);
  guard();
  if (revision !== state.revision) throw new Error('exploration_history_changed');
  const listed: ServerHistory['listed'] = new Map();
  for (const contribution of all) {
    listed.set(contribution.id, contribution.activity);
    await keep(mergeListed(contributions.get(contribution.id), contribution));
  }
  return listed;
}

/** Sends what was imported here. Answers whether anything went, and whether all of it did. */
export async function uploadWorkouts(
  { owner, guard, contributions, keep, show }: RefreshRun,
  healthConsent: boolean,
): Promise<{ hasSent: boolean; hasFailed: boolean }> {
  let hasSent = false;
  for (const contribution of [...contributions.values()]) {
    const { id, dirty, deleted } = contribution;
    if (!dirty || !id.startsWith('apple_health:') || !(deleted || healthConsent)) continue;
    show({ status: 'Синхронизируем импортированные активности' });
    const answer = await putHealthActivity(owner, contribution).then(
      (revision) => ({ revision }),
      () => null,
    );
    guard();
    if (!answer) return { hasSent, hasFailed: true };
    await keep({
      ...contribution,
      revision: finite(answer.revision),
      dirty: false,
      restore: false,
    });
    hasSent = true;
  }
  return { hasSent, hasFailed: false };
}
