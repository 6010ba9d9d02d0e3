/*
 * Settles which snapshot shows the rider's progress, trying the cheapest source first. A confirmed
 * server snapshot of exactly these records wins, then the stored one with the same input key, then
 * a confirmed one adapted for empty activities; only after that is one computed. `confirmSnapshot`
 * is a separate check of the chosen snapshot against the server's.
 */
import { runInSlices } from '@/lib/track/slices';

import type { ExplorationMeta } from './cache';
import { buildSnapshotInBackground } from './compute/background';
import { readSnapshot } from './parsers';
import type { ExplorationActivity, ExplorationCatalog, ExplorationSnapshot } from './records';
import type { RefreshRun } from './refreshRun';
import { isConfirmed } from './serverHistory';
import type { ServerHistory } from './serverPart';
import { reuseSnapshotWithEmptyActivities } from './snapshotReuse';

export interface SnapshotInputs {
  activities: readonly ExplorationActivity[];
  catalog: ExplorationCatalog;
  inputKey: string;
  meta: ExplorationMeta | null;
  /** Null without a server. */
  server: ServerHistory | null;
  /** Some change hasn't reached the server. */
  hasDirty: boolean;
}

/**
 * The comparison is strict: areas 0.05 apart count as the same, areas 0.2 apart don't.
 */
const SAME_AREA_M2 = 0.1;

/** The server's snapshot, when it was made for what the server has now. */
function confirmedSnapshot({ server, hasDirty }: SnapshotInputs): ExplorationSnapshot | null {
  // With a change still unsent, the server's result can't cover all that the device has.
  return server && isConfirmed(server.state) && !hasDirty ? server.state.snapshot : null;
}

function isOfTheseRecords(
  snapshot: ExplorationSnapshot,
  { activities, catalog, server }: SnapshotInputs,
): boolean {
  const ids = new Set(snapshot.activities.map(({ id }) => id));
  return (
    snapshot.catalogVersion === catalog.version &&
    ids.size === activities.length &&
    activities.every(
      (activity) => ids.has(activity.id) && server?.listed.get(activity.id) === activity,
    )
  );
}

function findSnapshot(inputs: SnapshotInputs): ExplorationSnapshot | null {
  const { activities, catalog, inputKey, meta, server } = inputs;
  const confirmed = confirmedSnapshot(inputs);
  if (confirmed && isOfTheseRecords(confirmed, inputs)) return confirmed;
  // The key stands for the inputs, so a stored result made from others is passed over.
  if (meta?.snapshot && meta.snapshotInputKey === inputKey) return meta.snapshot;
  if (!confirmed || !server) return null;
  return reuseSnapshotWithEmptyActivities(confirmed, catalog.version, activities, server.listed);
}

/** Only computes what neither the server nor an earlier refresh has. */
export async function chooseSnapshot(
  { guard, show }: RefreshRun,
  inputs: SnapshotInputs,
): Promise<ExplorationSnapshot> {
  const found = findSnapshot(inputs);
  show({ status: found ? 'Сохраняем прогресс' : 'Рассчитываем открытые территории' });
  if (found) return found;
  const { activities, catalog, meta, server } = inputs;
  // This may be an unconfirmed snapshot, as it only goes into the build and isn't returned.
  const previous = server?.state.snapshot ?? meta?.snapshot ?? null;
  const built = await buildSnapshotInBackground(activities, catalog, guard, previous);
  // The run may have become unwanted during the build, and the guard then throws before the result
  // is read.
  guard();
  return runInSlices(readSnapshot(built));
}

/** The server's snapshot when it says the same as the chosen one, else null. */
export function confirmSnapshot(
  chosen: ExplorationSnapshot,
  inputs: SnapshotInputs,
): ExplorationSnapshot | null {
  const confirmed = confirmedSnapshot(inputs);
  // Without a confirmed snapshot the first comparison is already false. The lengths must be
  // compared before the ids, which are matched by position, so the same activities in another
  // order don't count as the same.
  const isSame =
    confirmed?.catalogVersion === chosen.catalogVersion &&
    confirmed.activities.length === chosen.activities.length &&
    confirmed.activities.every(({ id }, index) => id === chosen.activities[index]!.id) &&
    Math.abs(confirmed.areaM2 - chosen.areaM2) < SAME_AREA_M2;
  return isSame ? confirmed : null;
}
