/*
 * Reads and writes the server's side of the exploration history and checks each answer before it
 * is used. The state tells the revisions and may carry a snapshot, the activities come page by
 * page, and imported workouts go back one at a time. Records already held are reused when the
 * server's revision shows no change, which saves parsing and keeps the same objects.
 */
import { interfacePauses, runInSlices } from '@/lib/track/slices';

import { askServer } from './askServer';
import type { ExplorationContribution } from './cache';
import { finite, INVALID_DATA, object, parseActivity, readSnapshot, string } from './parsers';
import type { ExplorationSnapshot } from './records';

const CATALOG_MS = 45_000;
const PAGE = 25;

export interface ExplorationServerState {
  /** Changes with every change of the account's activities. */
  revision: number;
  /** The revision that the snapshot was made for. */
  confirmedRevision: number;
  healthConsent: boolean;
  snapshot: ExplorationSnapshot | null;
  progress: number;
  /** A text for the rider. */
  error: string | null;
}

export const isConfirmed = ({ revision, confirmedRevision }: ExplorationServerState) =>
  revision === confirmedRevision;

/** `known` is the last state of this account: its snapshot needn't be read twice. */
export async function readServerState(
  owner: string,
  known: ExplorationServerState | undefined,
): Promise<ExplorationServerState> {
  const state = object(await askServer(owner, 'exploration_get_state'));
  const { healthConsent, snapshot, error } = state;
  if (typeof healthConsent !== 'boolean') throw new Error('exploration_invalid_state');
  const confirmedRevision = finite(state.confirmedRevision);
  // With a snapshot held for revision 7 and the server still confirming 7, the held object is
  // returned. If no snapshot was held, the answer is parsed even at an equal revision.
  const isKnown = known?.snapshot && known.confirmedRevision === confirmedRevision;
  const read = () => (isKnown ? known.snapshot : runInSlices(readSnapshot(snapshot)));
  return {
    revision: finite(state.revision),
    confirmedRevision,
    healthConsent,
    snapshot: snapshot === null ? null : await read(),
    progress: finite(state.progress),
    error: error === null ? null : string(error),
  };
}

/** As it came: a catalog that the device already has isn't worth parsing. Null: there is none. */
export async function readServerCatalog(owner: string): Promise<Record<string, unknown> | null> {
  const catalog = await askServer(owner, 'exploration_get_catalog', {}, CATALOG_MS);
  return catalog === null ? null : object(catalog);
}

/**
 * Turns a listed row into a clean record at the server's revision. It doesn't weigh unsent local
 * changes: mergeListed does that afterwards.
 */
function listedContribution(
  row: Record<string, unknown>,
  held: ExplorationContribution | undefined,
): ExplorationContribution {
  const { deleted, activity } = row;
  const id = string(row.id);
  const revision = finite(row.revision);
  const updatedAt = string(row.updatedAt);
  const deletedReason = row.deletedReason == null ? null : string(row.deletedReason);
  // Null is a valid answer for a record without an activity, but a missing field means a malformed
  // row.
  if (activity === undefined) throw new Error(INVALID_DATA);
  const parsed = () => (activity === null ? null : parseActivity(activity));
  // A dirty record never counts as unchanged, since its activity may differ from the server's.
  // Reusing the held activity also keeps its identity, which reuseSnapshotWithEmptyActivities
  // tells apart from an equal copy.
  const isUnchanged =
    held &&
    !held.dirty &&
    held.serverRevision === revision &&
    held.deleted === deleted &&
    held.updatedAt === updatedAt;
  return {
    id,
    revision,
    serverRevision: revision,
    deleted: deleted as boolean,
    activity: isUnchanged ? held.activity : parsed(),
    updatedAt,
    deletedReason,
    signature: deletedReason === 'consent' ? null : (held?.signature ?? null),
    dirty: false,
    restore: false,
  };
}

/** All activities that the server has of the account. `onPage` hears how many there are so far. */
export async function listServerActivities(
  owner: string,
  held: ReadonlyMap<string, ExplorationContribution>,
  guard: () => void,
  onPage: (count: number) => void,
): Promise<ExplorationContribution[]> {
  const listed: ExplorationContribution[] = [];
  const pauseWhenDue = interfacePauses();
  let after = '';
  for (;;) {
    onPage(listed.length);
    const page = { after_id: after, page_size: PAGE };
    // A failed request becomes null, so that the guard below runs first: a change of account or a
    // recording ride is then reported instead of an unavailable history.
    const rows = await askServer(owner, 'exploration_list_activities', page).catch(() => null);
    guard();
    if (!Array.isArray(rows)) throw new Error('exploration_history_unavailable');
    for (const value of rows as unknown[]) {
      const row = object(value);
      const id = string(row.id);
      // Ids must rise strictly, within a page and across pages. This rules out duplicates and
      // ensures that the cursor moves on, so the loop can't ask for the same page for ever.
      if (typeof row.deleted !== 'boolean' || id <= after)
        throw new Error('exploration_invalid_page');
      listed.push(listedContribution(row, held.get(id)));
      after = id;
      // The account may change or a ride may start during the pause, hence the guard right after
      // it.
      await pauseWhenDue();
      guard();
    }
    // A short page is the last one. With 50 activities the pages hold 25, 25 and 0, so a third
    // request is needed to find the end.
    if (rows.length < PAGE) return listed;
  }
}

/**
 * Sends the revision that the change was based on. A deletion goes out with a null payload, even
 * if the record still has its activity. The caller takes the answer as the new revision.
 */
export const putHealthActivity = (
  owner: string,
  { id, revision, activity, deleted, restore }: ExplorationContribution,
) =>
  askServer(owner, 'exploration_put_health', {
    activity_id: id,
    expected_revision: revision,
    payload: deleted ? null : activity,
    restore,
  });
