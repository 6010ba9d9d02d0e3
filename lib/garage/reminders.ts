/*
 * Keeps the phone's maintenance notifications in step with one account's garage. Reconciling plans
 * the reminders, settles what was already shown, cancels what is obsolete and then posts the rest,
 * while silencing only removes. Both run through one shared queue, and `reminderAccount` and
 * `generation` decide whether queued or running work may still go on. The account has to be set
 * before a reconciliation can do anything. Importing the module also subscribes to the push
 * setting, which silences the phone or repeats the reconciliation for the garage in `latest`.
 */
import { ACCOUNT_CHANGED, whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import {
  getLocalPushEnabled,
  subscribeLocalPushEnabled,
} from '@/lib/notifications/localPushEnabled';
import { notificationPermissionAllowed } from '@/lib/notifications/phoneNotifications';
import { wallTime } from '@/lib/platform/clock';
import {
  cancelNotification,
  dismissNotification,
  getNotificationPermission,
  getPresentedNotifications,
  getScheduledNotifications,
  type KnownNotification,
  requestNotificationPermission,
  saveNotificationChannel,
  scheduleNotification,
} from '@/lib/platform/notifications';
import type { SqlDatabase } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { GarageEvent } from './garageEvents';
import {
  deliveredMembers,
  forgetSchedule,
  memberIds,
  notificationDB,
  readSchedule,
  recordDelivery,
  saveSchedule,
} from './reminderJournal';
import {
  planGarageReminders,
  REMINDER_PREFIX,
  withMembers,
  type GarageReminder,
} from './reminderPlan';

const CHANNEL = { id: 'garage-maintenance', name: 'Обслуживание мотоцикла' };
const MOST_REMINDERS = 40;

/**
 * The push subscription recognises this outcome by comparing the text, so it has to be returned
 * unaltered.
 */
export const REMINDERS_NOT_ALLOWED =
  'Уведомления запрещены в настройках телефона. Сроки видны в гараже.';
const FAILED = 'Не удалось обновить уведомления телефона. Сроки сохранены в гараже.';

interface Garage {
  accountId: string;
  events: readonly GarageEvent[];
  motorcycles: readonly Motorcycle[];
}

/** Fails when the work has been overtaken. */
type AssertLive = () => void;

/** Whose reminders this phone shows. */
let reminderAccount: string | null = null;
/** Grows when everything that is under way becomes pointless. */
let generation = 0;
/**
 * Lets reminders be planned again when push is switched on, without anybody passing the garage in.
 * It is cleared with every account change, so it can't bring back the previous account's garage.
 */
let latest: Garage | null = null;

const inTurn = takeTurns();

/** Takes its turn, and ends without a word once `isLive` no longer holds. */
function queue<Result>(
  isLive: () => boolean,
  work: (assertLive: AssertLive) => Promise<Result>,
): Promise<Result | null> {
  // Read when the work is queued, not when its turn comes. Work queued at generation 3 therefore
  // does nothing if the generation is 4 by the time it starts.
  const started = generation;
  const goesOn = () => generation === started && isLive();
  const assertLive = () => {
    if (!goesOn()) throw new Error(ACCOUNT_CHANGED);
  };
  return inTurn(async () => {
    try {
      assertLive();
      return await work(assertLive);
    } catch (error) {
      // Once overtaken, any error is dropped, not only the one from `assertLive`. A null result
      // can thus mean that the work was abandoned.
      if (goesOn()) throw error;
      return null;
    }
  });
}

const isOurs = ({ id }: KnownNotification) => id.startsWith(REMINDER_PREFIX);

interface Wanted {
  /** Scheduled reminders that stay. */
  reminderIds: ReadonlySet<string>;
  /** Tasks whose reminders may stay in the tray; null: all of the account's. */
  members: ReadonlySet<string> | null;
}

/**
 * With this, every scheduled reminder of ours goes, whereas the tray keeps those addressed to the
 * given account and loses the others.
 */
const NOTHING: Wanted = { reminderIds: new Set(), members: null };

async function cancelObsolete(
  accountId: string | null,
  db: SqlDatabase | null,
  { reminderIds, members }: Wanted,
  assertLive: AssertLive,
): Promise<void> {
  // A journal that can't be written must not keep a notification alive: the loop carries on
  // cancelling, and the failure is thrown only after the tray has been handled, too.
  let isForgotten = true;
  for (const { id, data } of (await getScheduledNotifications()).filter(isOurs)) {
    assertLive();
    if (data.recipientId === accountId && reminderIds.has(id)) continue;
    // The journal entry goes before the notification. An entry left without its notification would
    // later look to `settleDelivered` like a reminder that was shown, once its time had passed.
    if (db) await forgetSchedule(db, id).catch(() => (isForgotten = false));
    assertLive();
    await cancelNotification(id);
  }
  for (const { id, data } of (await getPresentedNotifications()).filter(isOurs)) {
    assertLive();
    // One notification can stand for several tasks and stays as long as at least one of them is
    // still in the set.
    const isWanted =
      !members || memberIds(data.garageReminderIds).some((member) => members.has(member));
    if (data.recipientId !== accountId || !isWanted) await dismissNotification(id);
  }
  if (!isForgotten) throw new Error('Не удалось обновить журнал отменённых уведомлений');
}

/** Writes down what was shown since the last time, while the app was closed, too. */
async function settleDelivered(
  db: SqlDatabase,
  accountId: string,
  assertLive: AssertLive,
): Promise<void> {
  const scheduled = new Set((await getScheduledNotifications()).map(({ id }) => id));
  const presented = (await getPresentedNotifications()).filter(isOurs);
  // The tray also holds reminders that were shown at once and so have no entry in the schedule.
  for (const { data } of presented.filter(({ data }) => data.recipientId === accountId)) {
    assertLive();
    await recordDelivery(db, accountId, memberIds(data.garageReminderIds));
  }
  for (const reminder of await readSchedule(db, accountId)) {
    assertLive();
    // Still waiting on the phone, so its entry stays. An entry missing there counts as shown if
    // its time has come, even when the rider has already swiped it away: with `atMs` 1000 and the
    // clock at 1500 it is recorded, with `atMs` 2000 it is merely forgotten.
    if (scheduled.has(reminder.id)) continue;
    // One that vanished before its time was never shown, and is planned again.
    if (reminder.atMs <= wallTime()) await recordDelivery(db, accountId, reminder.memberIds);
    // Comes after the delivery is recorded, so that a failure in between leaves the entry for the
    // next run.
    await forgetSchedule(db, reminder.id);
  }
}

async function show(
  db: SqlDatabase,
  accountId: string,
  reminder: GarageReminder,
  isScheduled: boolean,
  assertLive: AssertLive,
): Promise<void> {
  const { id, title, body, at, motorcycleId, members } = reminder;
  const garageReminderIds = members.map((member) => member.id);
  // A reminder already on the phone isn't posted a second time, but its journal entry is written
  // again below.
  if (!isScheduled) {
    const data = {
      type: 'garage_maintenance',
      recipientId: accountId,
      motorcycleId,
      garageReminderIds,
    };
    const atMs = at && at.getTime();
    await scheduleNotification({ id, title, body, data, channelId: CHANNEL.id, atMs });
  }
  // The account may have changed while the phone was scheduling. The notification is then taken
  // back from both the schedule and the tray, as one without a time may already be showing, and
  // nothing reaches the journal.
  try {
    assertLive();
  } catch (overtaken) {
    await cancelNotification(id);
    await dismissNotification(id);
    throw overtaken;
  }
  // Without a time the reminder is shown immediately and counts as delivered now; otherwise
  // `settleDelivered` decides later from the saved entry.
  if (at) await saveSchedule(db, accountId, reminder, at);
  else await recordDelivery(db, accountId, garageReminderIds);
}

async function reconcile(garage: Garage, assertLive: AssertLive): Promise<string | null> {
  const { accountId, events, motorcycles } = garage;
  // Anything but a plain true, such as a setting not known yet, counts as switched off.
  const isPushEnabled = (await getLocalPushEnabled(accountId)) === true;
  assertLive();
  const plan = isPushEnabled ? planGarageReminders(accountId, events, motorcycles) : [];
  const isAllowed =
    isPushEnabled && notificationPermissionAllowed(await getNotificationPermission());
  assertLive();
  const db = await notificationDB();
  assertLive();
  if (!isAllowed) {
    await cancelObsolete(accountId, db, NOTHING, assertLive);
    // The plan is empty when push is off, so the rider only reads about the missing permission if
    // there is something to remind of.
    return plan.length > 0 ? REMINDERS_NOT_ALLOWED : null;
  }

  await saveNotificationChannel(CHANNEL.id, CHANNEL.name);
  assertLive();
  // Has to precede both the reading of `delivered`, or tasks just shown would be announced again,
  // and `cancelObsolete`, which removes entries and tray notifications that this step reads.
  await settleDelivered(db, accountId, assertLive);
  assertLive();
  const delivered = await deliveredMembers(db, accountId);
  // The limit comes last. Of 45 planned reminders with 10 fully delivered, the remaining 35 all
  // fit; cutting to 40 first would spend places on reminders that are then dropped.
  const wanted = plan
    .map((reminder) => {
      const news = reminder.members.filter(({ id }) => !delivered.has(id));
      return withMembers(accountId, reminder, news);
    })
    .filter(({ members }) => members.length > 0)
    .slice(0, MOST_REMINDERS);
  const reminderIds = new Set(wanted.map(({ id }) => id));
  // Taken from the whole plan, not from `wanted`: a task that was already announced keeps its
  // notification in the tray while it is still planned.
  const members = new Set(plan.flatMap((reminder) => reminder.members.map(({ id }) => id)));
  await cancelObsolete(accountId, db, { reminderIds, members }, assertLive);

  const scheduled = new Set((await getScheduledNotifications()).map(({ id }) => id));
  for (const reminder of wanted) {
    assertLive();
    await show(db, accountId, reminder, scheduled.has(reminder.id), assertLive);
  }
  return null;
}

/**
 * Brings the phone's notifications in line with the garage. Resolves to a text for the rider when
 * that is impossible, and never fails.
 */
export async function reconcileGarageNotifications(
  accountId: string,
  events: readonly GarageEvent[],
  motorcycles: readonly Motorcycle[],
): Promise<string | null> {
  const garage = { accountId, events, motorcycles };
  latest = garage;
  const isSameAccount = whileAccount(accountId);
  // Checked again at every `assertLive`. If `setGarageNotificationAccount` hasn't named this
  // account, the call resolves to null without touching the phone.
  const isLive = () => reminderAccount === accountId && isSameAccount();
  return queue(isLive, (assertLive) => reconcile(garage, assertLive)).catch(() => FAILED);
}

/** Takes away what the phone would still show, even when the ride database can't be opened. */
async function silence(accountId: string | null, assertLive: AssertLive): Promise<void> {
  const db = await notificationDB().catch(() => null);
  assertLive();
  await cancelObsolete(accountId, db, NOTHING, assertLive);
}

/** The reminders of the new account come back with its first reconciliation. */
export function setGarageNotificationAccount(accountId: string | null): void {
  reminderAccount = accountId;
  latest = null;
  // Must happen before `queue` is called, which remembers the current value: earlier work ends,
  // and the silencing below survives until the next change.
  generation += 1;
  const isLive = () => true;
  queue(isLive, (assertLive) => silence(accountId, assertLive)).catch(() => undefined);
}

/** For a rider who wants reminders; false when the phone won't show them. */
export async function requestGarageNotificationPermission(): Promise<boolean> {
  await saveNotificationChannel(CHANNEL.id, CHANNEL.name);
  return notificationPermissionAllowed(await requestNotificationPermission());
}

subscribeLocalPushEnabled(async (accountId, isEnabled) => {
  if (accountId !== reminderAccount || accountId !== getSocialAuthIdentity()) return;
  if (!isEnabled) {
    // Stops a reconciliation that read the setting while it was still on, before it can post
    // further reminders.
    generation += 1;
    const isLive = () => reminderAccount === accountId;
    await queue(isLive, (assertLive) => silence(accountId, assertLive));
  } else if (latest?.accountId === accountId) {
    const { events, motorcycles } = latest;
    const problem = await reconcileGarageNotifications(accountId, events, motorcycles);
    // The rider's wish is saved all the same; the settings say what the phone is missing.
    if (problem && problem !== REMINDERS_NOT_ALLOWED) throw new Error(problem);
  }
});
