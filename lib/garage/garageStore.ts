/*
 * Keeps the garage log of one account in a zustand store and moves changes between the screens,
 * this device's log, the backend and the reminders. A switch of account starts a refresh, which
 * adds finished rides to the log, reads it and then starts a sync. A commit checks its inputs,
 * stamps them as events, appends these and starts a sync too. Work carries a check that its
 * account is still the one held, and asks it again after waiting, because an answer may come when
 * the rider has already changed.
 */
import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { useAccountState } from '@/lib/account/accountState';
import { getGarageSessions } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';
import { takeTurns } from '@/lib/platform/turns';
import { useSessionStore } from '@/lib/stores/sessionStore';
import {
  isElectricMotorcycle,
  type Motorcycle,
  ownMotorcycles,
} from '@/lib/motorcycles/motorcycle';
import { isRecent } from '@/lib/time/isRecent';
import { serverTime } from '@/lib/time/serverTime';

import { garageFailureText } from './garageErrors';
import type { GarageEventInput } from './garageEvents';
import { appendGarageEvents, countPendingGarageEvents, loadGarageEvents } from './garageLog';
import { EMPTY_GARAGE, type GarageState } from './garageState';
import { syncGarage } from './garageSync';
import { isForCombustion, rideUsages, stampEvents } from './newEvents';
import { reconcileGarageNotifications, setGarageNotificationAccount } from './reminders';
import { isGarageEvent } from './validateGarageEvent';

/**
 * Within this time the same events and motorcycles don't set the reminders anew; after it they do.
 */
const SAME_REMINDERS_MS = 15_000;

/** Work for the garage that the store holds; what is overtaken changes no state. */
interface GarageWork {
  accountId: string;
  isCurrent(): boolean;
}

interface Refresh {
  accountId: string;
  /**
   * Settles when the log has been read, not when the sync after it is over.
   */
  done: Promise<void>;
  /** However many ask during a refresh, one more follows. */
  next: Promise<void> | null;
}

/** The maintenance log of the signed-in rider's motorcycles, and the only way to add to it. */
export const useGarageStore = create<GarageState>()(() => ({ ...EMPTY_GARAGE, refresh, commit }));

/** Grows with every switch of the account, so that a return to the same one is seen as well. */
let generation = 0;
let refreshing: Refresh | null = null;
/** What the reminders were last made from. */
let reminded: { key: string; atMs: number } | null = null;

/** Reads and writes of this device's log, one after another. Syncs run beside it. */
const inTurn = takeTurns();

/**
 * Ties work to the account and generation of this moment. Null when the store holds no account or
 * the account check already fails.
 */
function beginWork(): GarageWork | null {
  const { ownerId: accountId } = useGarageStore.getState();
  const started = generation;
  if (!accountId) return null;
  const isSameAccount = whileAccount(accountId);
  const isCurrent = () => generation === started && isSameAccount();
  return isCurrent() ? { accountId, isCurrent } : null;
}

function garageOf(accountId: string): Motorcycle[] {
  return ownMotorcycles(useAccountState.getState().motorcycles, accountId);
}

/** Makes the store hold this account's garage, or none. */
export function setGarageAccount(accountId: string | null): void {
  if (useGarageStore.getState().ownerId === accountId) return;
  // Makes all work under way stale before the new state is set, so none of it can write into the
  // new account's garage.
  generation += 1;
  reminded = null;
  refreshing = null;
  // Has to come before the refresh, which takes its account from the store.
  useGarageStore.setState({ ...EMPTY_GARAGE, ownerId: accountId, loading: accountId !== null });
  setGarageNotificationAccount(accountId);
  if (accountId) void refresh();
}

async function reload(work: GarageWork): Promise<void> {
  const { accountId } = work;
  const [log, pending] = await Promise.all([
    loadGarageEvents(accountId),
    countPendingGarageEvents(accountId),
  ]);
  if (!work.isCurrent()) return;
  const known = useGarageStore.getState().events;
  // Stored events never change, so the same ids in the same order mean the same log. Comparing the
  // lengths first also ensures that `known[index]` exists.
  const hasNews =
    log.length !== known.length || log.some(({ id }, index) => id !== known[index]!.id);
  // Screens work the whole garage out anew from another list, which takes long after many rides.
  const events = hasNews ? log : known;
  useGarageStore.setState({ events, pending, loading: false, error: null });
  // Reads the events from the store, so it comes after they are set. It isn't awaited, and the
  // reload doesn't wait for notifications.
  void remind(work);
}

async function remind({ accountId, isCurrent }: GarageWork): Promise<void> {
  const { events } = useGarageStore.getState();
  const motorcycles = garageOf(accountId);
  // The log only grows: its length tells whether it has changed.
  const key = JSON.stringify([accountId, events.length, motorcycles]);
  if (reminded?.key === key && isRecent(reminded.atMs, SAME_REMINDERS_MS)) return;
  const attempt = { key, atMs: wallTime() };
  // Noted before the wait, so that a reload in the meantime with the same key doesn't do the same
  // work twice.
  reminded = attempt;
  const problem = await reconcileGarageNotifications(accountId, events, motorcycles);
  // Forgets a failed attempt, so that the next reload tries again without waiting out the 15
  // seconds. A later attempt that has taken its place is left alone.
  if (problem && reminded === attempt) reminded = null;
  if (isCurrent()) useGarageStore.setState({ notificationError: problem });
}

async function synchronize(work: GarageWork): Promise<void> {
  try {
    // Runs outside the queue, so a slow network doesn't hold up commits.
    const { error } = await syncGarage(work.accountId);
    if (!work.isCurrent()) return;
    useGarageStore.setState({ syncError: error });
    // Reloads even when the sync reported an error, as the log may have changed all the same. The
    // account is checked again because the turn may come late.
    await inTurn(() => (work.isCurrent() ? reload(work) : undefined));
  } catch (error) {
    if (work.isCurrent()) useGarageStore.setState({ syncError: garageFailureText(error) });
  }
}

/** Takes finished rides into the log as engine time, and reads the log anew. */
async function readGarage(work: GarageWork): Promise<void> {
  const { accountId, isCurrent } = work;
  // The account may have changed while this waited for its turn.
  if (!isCurrent()) return;
  try {
    const events = await loadGarageEvents(accountId);
    const rides = await getGarageSessions(accountId);
    if (!isCurrent()) return;
    // Gets the log as read in this same turn. No commit can come between, as commits wait in the
    // same queue.
    const usages = rideUsages(accountId, rides, garageOf(accountId), events);
    if (usages.length > 0) await appendGarageEvents(usages);
    if (isCurrent()) await reload(work);
  } catch (error) {
    if (!isCurrent()) return;
    // The reload that would have ended the loading wasn't completed, so it is ended here.
    useGarageStore.setState({ error: garageFailureText(error), loading: false });
  }
}

async function refresh(): Promise<void> {
  const work = beginWork();
  if (!work) return;
  const { accountId } = work;
  if (refreshing?.accountId === accountId) {
    // Of three calls at once, the first runs, the second sets up the follower and the third gets
    // that same promise. The follower reads again, and so sees what was written after the first
    // had read.
    refreshing.next ??= refreshing.done.then(() => (work.isCurrent() ? refresh() : undefined));
    return refreshing.next;
  }
  // The promise is a placeholder until the next statements; the callback needs the object itself
  // to tell whether it is still the current run.
  const run: Refresh = { accountId, done: Promise.resolve(), next: null };
  refreshing = run;
  run.done = inTurn(() => readGarage(work)).then(() => {
    // After a switch of account another run may stand here, which an old one must not clear.
    if (refreshing === run) refreshing = null;
    if (work.isCurrent()) void synchronize(work);
  });
  return run.done;
}

/**
 * The `never` result lets TypeScript treat a value as present after a refusal for its absence.
 */
function refuse(text: string): never {
  throw new Error(text);
}

function assertAllowed(motorcycle: Motorcycle, inputs: readonly GarageEventInput[]): void {
  if (isElectricMotorcycle(motorcycle) && inputs.some(isForCombustion)) {
    refuse('Для электромотоцикла добавьте свои работы по обслуживанию.');
  }
  const { isRecording, motorcycleId } = useSessionStore.getState();
  // Riding one motorcycle doesn't keep the rider from entering a reading for another.
  const isRidden = isRecording && motorcycleId === motorcycle.id;
  // The ride's engine time would be added to a counter that has part of it already.
  if (isRidden && inputs.some(({ kind }) => kind === 'reading')) {
    refuse('Сначала завершите заезд на этом мотоцикле, затем сверьте счётчик.');
  }
}

async function save(
  work: GarageWork,
  motorcycleId: string,
  inputs: readonly GarageEventInput[],
): Promise<void> {
  const { accountId, isCurrent } = work;
  if (!isCurrent()) refuse('Аккаунт изменился.');
  const motorcycle = garageOf(accountId).find(({ id }) => id === motorcycleId);
  if (!motorcycle) refuse('Мотоцикл недоступен в вашем гараже.');
  assertAllowed(motorcycle, inputs);
  // With a template among the inputs the earlier events come straight from the log, which may hold
  // synced ones that the store hasn't read yet. Other inputs go by the store's list.
  const earlier = inputs.some(({ kind }) => kind === 'template')
    ? await loadGarageEvents(accountId, motorcycleId)
    : useGarageStore.getState().events.filter((event) => event.motorcycleId === motorcycleId);
  if (!isCurrent()) refuse('Аккаунт изменился.');
  const batch = stampEvents(motorcycle, inputs, earlier, serverTime());
  // `every` is true for an empty list, so that case needs its own check. One invalid event refuses
  // the whole batch.
  if (batch.length === 0 || !batch.every(isGarageEvent)) {
    refuse('Проверьте значения полей. Запись не сохранена.');
  }
  // Past this line the batch is stored, so nothing below may refuse: the rider would take a saved
  // entry for a lost one and enter it again.
  await appendGarageEvents(batch).catch((error: unknown) => refuse(garageFailureText(error)));
  if (!isCurrent()) return;
  // Shows the batch before the log is read again, so it stays visible even if that reading fails.
  useGarageStore.setState(({ events, pending }) => ({
    events: [...events, ...batch],
    pending: pending + batch.length,
  }));
  await reload(work).catch(() => {
    if (!isCurrent()) return;
    useGarageStore.setState({
      error:
        'Запись сохранена на устройстве. Не удалось обновить экран — потяните вниз для повторного чтения.',
    });
  });
}

async function commit(motorcycleId: string, inputs: readonly GarageEventInput[]): Promise<void> {
  const work = beginWork() ?? refuse('Войдите в свой аккаунт.');
  // No wait lies between this check and setting the flag, so two commits can't both get through.
  if (useGarageStore.getState().busy) refuse('Дождитесь сохранения предыдущей записи.');
  useGarageStore.setState({ busy: true });
  try {
    await inTurn(() => save(work, motorcycleId, inputs));
    // Reached only after a successful save. The commit is done without waiting for the backend.
    if (work.isCurrent()) void synchronize(work);
  } finally {
    // After a switch the flag belongs to the new account's state, which may have a save of its own
    // running.
    if (work.isCurrent()) useGarageStore.setState({ busy: false });
  }
}
