/*
 * Brings the explored land of the current account up to date from the phone's rides, the imported
 * workouts and the server. A run shows what the cache holds, asks the server, derives the
 * activities, sends workouts, and then chooses, stores and shows a snapshot. `run` carries the
 * contributions through these steps, and its `guard` is called again after waiting, so that a run
 * can be ended between them. Maps and variables of the module keep it to one refresh at a time per
 * account and remember when the last one began.
 */
import { readExplorationChanges, type WorkoutChange } from '@/lib/health/workoutDatabase';
import { readSessionDeletions } from '@/lib/db/deletions';
import { wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';

import {
  dropUnreadable,
  readContributions,
  readMeta,
  writeMeta,
  type ExplorationMeta,
} from './cache';
import { chooseSnapshot, confirmSnapshot } from './chooseSnapshot';
import { buryDeletedRides, deriveRides, deriveWorkouts } from './deriveActivities';
import {
  readAllPages,
  readLocalExplorationSources,
  type LocalExplorationSource,
} from './localSources';
import { EMPTY_CATALOG, type ExplorationCatalog } from './records';
import {
  createRun,
  isRideRecording,
  readAccountContext,
  RECORDING,
  showExploration,
  type AccountContext,
  type RefreshRun,
} from './refreshRun';
import { readServerState, type ExplorationServerState } from './serverHistory';
import {
  mergeServerActivities,
  refreshCatalog,
  uploadWorkouts,
  type ServerHistory,
} from './serverPart';
import { explorationInputKey, isCounted } from './snapshotReuse';

const REFRESH_MS = 300_000;

const NO_SERVER = 'Синхронизация исследования недоступна. Показаны сохранённые и локальные данные.';
const NOT_SENT = 'Изменения сохранены на телефоне. Синхронизация будет повторена.';

/**
 * The refresh in progress of each account, by its key; the entry goes away when the refresh ends.
 */
const running = new Map<string, Promise<void>>();
/**
 * Accounts for which `refreshExploration` starts nothing for now.
 */
const consentChanges = new Set<string>();
/**
 * Holds one account only, so after a switch the other one is due at once.
 */
let lastStart: { key: string; at: number } | undefined;
/**
 * The last answer of the server, handed back to `readServerState` when the same account asks
 * again.
 */
let lastState: { key: string; state: ExplorationServerState } | undefined;

/** For a change of account: the next check is due at once. */
export function forgetRefreshes(): void {
  lastStart = undefined;
  lastState = undefined;
}

/** Lets a running refresh end and none begin while `change` runs: it would count the wrong things. */
export async function withoutRefresh<Result>(
  { key }: AccountContext,
  change: () => Promise<Result>,
): Promise<Result> {
  // Set before the wait, so that no new refresh can slip in between the end of the running one and
  // the change. The wait doesn't fail, because refreshes report their errors instead of throwing
  // them.
  consentChanges.add(key);
  try {
    await running.get(key);
    // Without `await` the `finally` would run at once and let refreshes begin while the change is
    // still going on.
    return await change();
  } finally {
    consentChanges.delete(key);
  }
}

/** What this device holds, and what it held when the last refresh ended. */
interface Local {
  meta: ExplorationMeta | null;
  rides: LocalExplorationSource[];
  /**
   * Empty without consent to health data.
   */
  workouts: WorkoutChange[];
  /**
   * Ids of deleted sessions. They serve the key of the sources: a deletion changes it, so the last
   * result no longer passes as up to date.
   */
  deleted: string[];
}

/** Damaged rows are dropped and derived anew. */
async function readCache(run: RefreshRun): Promise<ExplorationMeta | null> {
  const { owner, guard, contributions, show } = run;
  const read = async () => {
    const meta = await readMeta(owner, guard);
    guard();
    if (meta) {
      const { catalog, snapshot, healthConsent, confirmed } = meta;
      // The stored result is shown before the contributions are read, so the rider doesn't wait
      // for these.
      show({ catalog, snapshot, healthConsent, confirmed });
    }
    for (const contribution of await readContributions(owner, guard)) {
      contributions.set(contribution.id, contribution);
    }
    guard();
    return meta;
  };
  try {
    // The `await` matters: a promise returned as it is would fail outside of this `try`.
    return await read();
  } catch {
    // A run that has to end must not take its own end for damage and drop rows because of it. If
    // the second reading fails too, the error goes up to `refreshAndTell`.
    guard();
    await dropUnreadable(owner, guard);
    return read();
  }
}

function readWorkoutChanges({ owner, guard }: RefreshRun): Promise<WorkoutChange[]> {
  // The second function names the id after which the next page begins.
  return readAllPages(
    (after) => readExplorationChanges(owner, guard, after),
    ({ workout_id: id }) => id,
  );
}

async function readLocal(run: RefreshRun): Promise<Local> {
  const { owner, guard } = run;
  const meta = await readCache(run);
  const rides = await readAllPages(
    (after) => readLocalExplorationSources(owner, guard, after),
    ({ id }) => id,
  );
  // Goes by the consent known from the last refresh; `askForHistory` corrects the list if the
  // server says otherwise.
  const workouts = meta?.healthConsent ? await readWorkoutChanges(run) : [];
  const deletions = await readSessionDeletions(owner);
  guard();
  return { meta, rides, workouts, deleted: deletions.map(({ sessionId }) => sessionId) };
}

/**
 * The full content as text, so any change to a ride, a workout or the deletions gives another key.
 */
const sourcesKey = ({ rides, workouts, deleted }: Local) =>
  JSON.stringify([rides, workouts, deleted]);

/**
 * Stands for all that a snapshot is computed from. The catalog enters by its version, not by its
 * content.
 */
function inputKeyOf({ contributions }: RefreshRun, catalog: ExplorationCatalog, consent: boolean) {
  return explorationInputKey(catalog.version, consent, [...contributions.values()]);
}

const hasDirty = ({ contributions }: RefreshRun) =>
  [...contributions.values()].some(({ dirty }) => dirty);

/** Whether neither side has anything that the last result lacks. */
function isUpToDate(run: RefreshRun, local: Local, state: ExplorationServerState): boolean {
  const { meta, rides } = local;
  // A first run has no stored snapshot and stops here. Equal revisions alone are not enough: a
  // ride that isn't synced or a dirty contribution is something the server can't have counted yet.
  return (
    !!meta?.snapshot &&
    meta.remoteRevision === state.revision &&
    meta.remoteConfirmedRevision === state.confirmedRevision &&
    meta.healthConsent === state.healthConsent &&
    meta.localSourcesKey === sourcesKey(local) &&
    rides.every(({ synced }) => synced) &&
    !hasDirty(run) &&
    meta.snapshotInputKey === inputKeyOf(run, meta.catalog, state.healthConsent)
  );
}

/**
 * Filled in step by step on one object. If the server fails halfway, `consultServer` still holds
 * the catalog and the consent that were reached by then.
 */
interface Progress {
  catalog: ExplorationCatalog;
  catalogCheckedRevision: number | undefined;
  healthConsent: boolean;
  /** Null in a run without a server. */
  server: ServerHistory | null;
  error: string;
}

/** Null when there is nothing to do. */
async function askForHistory(
  run: RefreshRun,
  local: Local,
  progress: Progress,
): Promise<Progress | null> {
  const { owner, key, guard, show } = run;
  show({ status: 'Проверяем прогресс на сервере' });
  // The state of another account must not serve as the starting point for this one.
  const state = await readServerState(owner, lastState?.key === key ? lastState.state : undefined);
  guard();
  lastState = { key, state };
  const { healthConsent } = state;
  // Has to come before `isUpToDate`, which compares a key that includes the workouts.
  if (healthConsent !== progress.healthConsent) {
    local.workouts = healthConsent ? await readWorkoutChanges(run) : [];
    progress.healthConsent = healthConsent;
  }
  if (isUpToDate(run, local, state)) {
    const { snapshot, confirmed } = local.meta!;
    show({
      processed: snapshot!.processed,
      error: state.error ?? '',
      status: confirmed ? 'Синхронизировано' : 'Локальный прогресс сохранён · изменений нет',
    });
    // Ends the refresh before anything is derived or written.
    return null;
  }
  const { catalog, checkedRevision } = await refreshCatalog(
    run,
    progress.catalog,
    local.meta,
    state,
  );
  // Stored right away, so that the new catalog survives a failure of the merge below.
  progress.catalog = catalog;
  progress.catalogCheckedRevision = checkedRevision;
  const listed = await mergeServerActivities(run, state);
  show({ catalog, healthConsent });
  // `server` is set on a copy and only after all requests succeeded, so a failed attempt leaves it
  // null.
  return { ...progress, server: { state, listed } };
}

/** A server that can't be reached or understood is no reason to show less than the device knows. */
async function consultServer(run: RefreshRun, local: Local): Promise<Progress | null> {
  const { meta } = local;
  const progress: Progress = {
    catalog: meta?.catalog ?? EMPTY_CATALOG,
    catalogCheckedRevision: meta?.catalogCheckedRevision,
    healthConsent: meta?.healthConsent ?? false,
    server: null,
    error: '',
  };
  try {
    return await askForHistory(run, local, progress);
  } catch {
    // If the run itself has to end, this throws again; otherwise the error counts as trouble with
    // the server and the run goes on with local data.
    run.guard();
    return { ...progress, error: NO_SERVER };
  }
}

async function sendWorkouts(run: RefreshRun, progress: Progress): Promise<void> {
  const { server, healthConsent } = progress;
  if (!server) return;
  // A failure here doesn't stop the run, it only sets the message. After a successful upload the
  // state is replaced by a copy with -1, which `finish` also stores: `lastState` keeps the
  // server's own number, and the next comparison with it fails, so that refresh isn't skipped.
  const { hasSent, hasFailed } = await uploadWorkouts(run, healthConsent);
  if (hasFailed) progress.error = NOT_SENT;
  // What the server has confirmed didn't have these changes.
  if (hasSent) server.state = { ...server.state, confirmedRevision: -1 };
}

async function finish(run: RefreshRun, local: Local, progress: Progress): Promise<void> {
  const { owner, guard, contributions, show } = run;
  const { catalog, healthConsent, server, error } = progress;
  const counted = [...contributions.values()].filter((one) => isCounted(one, healthConsent));
  // Taken after deriving and uploading, so that it describes the contributions from which the
  // snapshot is made.
  const inputKey = inputKeyOf(run, catalog, healthConsent);
  const inputs = {
    activities: counted.map(({ activity }) => activity!),
    catalog,
    inputKey,
    meta: local.meta,
    server,
    hasDirty: hasDirty(run),
  };
  const chosen = await chooseSnapshot(run, inputs);
  // Null as long as the server hasn't come to an agreeing result. In that case the chosen snapshot
  // is shown and stored as unconfirmed.
  const agreed = confirmSnapshot(chosen, inputs);
  const shown = {
    catalog,
    snapshot: agreed ?? chosen,
    healthConsent,
    confirmed: agreed !== null,
  };
  // Written before it is shown as finished, so a failed write is not reported as success. The
  // sources key describes what was read at the start: a ride saved in the meantime isn't in it,
  // and the next refresh notices the difference. Without a server the revisions stay undefined and
  // match no real one later.
  await writeMeta(
    owner,
    {
      ...shown,
      snapshotInputKey: inputKey,
      catalogCheckedRevision: progress.catalogCheckedRevision,
      remoteRevision: server?.state.revision,
      remoteConfirmedRevision: server?.state.confirmedRevision,
      localSourcesKey: sourcesKey(local),
    },
    guard,
  );
  guard();
  const preliminary = server
    ? 'История обработана на телефоне · ждём серверный пересчёт'
    : 'Локальный прогресс';
  // An error of this run goes before one that the server reports.
  show({
    ...shown,
    processed: chosen.processed,
    error: error || (server?.state.error ?? ''),
    status: agreed ? 'Синхронизировано' : preliminary,
  });
}

async function refresh(account: AccountContext): Promise<void> {
  const run = createRun(account);
  const { show } = run;
  show({ busy: true, error: '', status: 'Обрабатываем историю' });
  // The order counts: local data decides whether there is anything to ask for, the server's answer
  // supplies the catalog for deriving, and workouts are sent only after they have been derived.
  const local = await readLocal(run);
  const progress = await consultServer(run, local);
  if (!progress) return;
  const { catalog, healthConsent } = progress;
  await buryDeletedRides(run);
  show({ status: 'Обрабатываем заезды на телефоне' });
  await deriveRides(run, local.rides, catalog);
  if (healthConsent) {
    show({ status: 'Обрабатываем импортированные активности' });
    await deriveWorkouts(run, local.workouts, catalog);
  }
  await sendWorkouts(run, progress);
  await finish(run, local, progress);
}

async function refreshAndTell(account: AccountContext): Promise<void> {
  try {
    await refresh(account);
  } catch (error) {
    // A ride that starts in between is a normal end, so it isn't logged and shows no error.
    const isForRide = (error as Error).message === RECORDING;
    if (!isForRide) console.warn('[Exploration]', error);
    showExploration(
      account,
      isForRide
        ? { error: '', status: 'Продолжим после заезда' }
        : {
            error: 'Не удалось обработать историю. Сохранённый прогресс не потерян.',
            status: 'Требуется повтор',
          },
    );
  } finally {
    // Runs on each way out, including the early return when nothing has changed.
    showExploration(account, { busy: false });
  }
}

/** Starts or joins a refresh of the current account. Never fails. */
export function refreshExploration(): Promise<void> {
  const account = readAccountContext();
  // Resolves without a refresh, so callers can't conclude from the promise that anything was
  // updated.
  if (!account || consentChanges.has(account.key)) return Promise.resolve();
  const { key } = account;
  const joined = running.get(key);
  // Comes before the check for a recording: a refresh in progress is joined even if a ride has
  // begun since.
  if (joined) return joined;
  if (isRideRecording()) {
    showExploration(account, { status: 'Пересчёт истории продолжится после заезда' });
    return Promise.resolve();
  }
  // Set at the start, so a refresh that fails also counts for the five minutes. One turned away
  // because of a recording doesn't, and stays due.
  lastStart = { key, at: wallTime() };
  // `finally` runs later than the line below even if the refresh ends quickly, so the entry can't
  // be removed before it is set.
  const started = refreshAndTell(account).finally(() => running.delete(key));
  running.set(key, started);
  return started;
}

/** The same, unless the last refresh is younger than five minutes. */
export function ensureExploration(): Promise<void> {
  const account = readAccountContext();
  if (!account) return Promise.resolve();
  const { key } = account;
  const joined = running.get(key);
  if (joined) return joined;
  // The interval counts from the start of the last refresh, not from its end.
  const isDue = lastStart?.key !== key || !isRecent(lastStart.at, REFRESH_MS);
  return isDue ? refreshExploration() : Promise.resolve();
}
