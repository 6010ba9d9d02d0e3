/*
 * Runs the garage reminders from the event log to the phone's notifications, with a test clock,
 * tray and database. Each case adds events, which reconciles at once, and then compares what is
 * shown and what is scheduled. The log grows through a case, as on a real phone, so later steps
 * depend on earlier ones. Also covered are the switches that silence reminders, a change of
 * account halfway and a database that fails.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { storeLocalPushEnabled } from '@/lib/notifications/localPushEnabled';
import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { garageEvent, garageLog } from '@/test/garage';
import { setWallTime } from '@/test/platform/clock';
import {
  deliverNotifications,
  dismissNotification,
  notificationTray,
  setNotificationsAllowed,
} from '@/test/platform/notifications';
import { interceptStatements } from '@/test/platform/sqlite';
import { localDate } from '@/lib/time/calendar';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { GarageEvent, MaintenanceTask } from './garageEvents';
import { reconcileGarageNotifications, setGarageNotificationAccount } from './reminders';

let motorcycle: Motorcycle;
let log: GarageEvent[];

/**
 * Takes the month from 1 to 12. Local time, because reminders are planned for a local hour.
 */
const local = (month: number, day: number, hour: number) =>
  new Date(2026, month - 1, day, hour).getTime();

// Each case gets a new account and motorcycle, and ids contain both, so reminders recorded by one
// case can't count as delivered in the next.
beforeEach(async () => {
  setWallTime(local(3, 2, 12));
  motorcycle = {
    id: randomUuid(),
    profile_id: randomUuid(),
    brand: 'KTM',
    model: '300 EXC',
    engine_kind: 'combustion',
    engine_cc: 293,
    is_primary: true,
    photo_url: null,
    created_at: '2026-01-01T00:00:00Z',
  };
  log = [];
  await use(motorcycle.profile_id);
});

/**
 * The push switch is stored for each account, so a new one has to be switched on before anything
 * is shown.
 */
async function use(accountId: string): Promise<void> {
  setSocialAuthIdentity(accountId);
  setGarageNotificationAccount(accountId);
  await storeLocalPushEnabled(accountId, true);
}

const reconcile = () =>
  reconcileGarageNotifications(motorcycle.profile_id, garageLog(...log), [motorcycle]);

function add(...events: GarageEvent[]): Promise<string | null> {
  const owner = { ownerId: motorcycle.profile_id, motorcycleId: motorcycle.id };
  // Without this owner and motorcycle the planner would filter the events out.
  log.push(...events.map((event) => ({ ...event, ...owner })));
  return reconcile();
}

/**
 * Stands for the rider's swipe: the system no longer knows the notification, only the journal
 * does.
 */
async function swipeAway(): Promise<void> {
  for (const { id } of notificationTray().presented) await dismissNotification(id);
}

const task = (changes: Partial<MaintenanceTask>) => garageEvent('task', changes);
const shown = () => notificationTray().presented.map(({ body }) => body);
const ahead = () => notificationTray().scheduled.map(({ atMs, body }) => [body, atMs]);

it('reminds of engine hours once, and again when the work is due', async () => {
  // Due at 100 + 10 = 110. At 104 there are 6 hours left, more than the 5 of the warning, so
  // nothing is shown yet.
  await add(task({ baselineHours: 100 }), garageEvent('reading', { hours: 104 }));
  expect(shown()).toEqual([]);
  // 106.25 hours leave 3.75, which is within the warning.
  await add(garageEvent('usage', { hours: 2.25, endedAt: '2026-03-01T13:00:00Z' }));
  expect(notificationTray().presented).toMatchObject([
    {
      title: 'KTM 300 EXC · обслуживание',
      body: 'Цепь: осталось 3.8 мч.',
      channelId: 'garage-maintenance',
      data: {
        type: 'garage_maintenance',
        recipientId: motorcycle.profile_id,
        motorcycleId: motorcycle.id,
      },
    },
  ]);
  // Swiped away, it doesn't come back with the next ride.
  await swipeAway();
  // At 107.25 the task is still in its warning, and the reminder's id is the same as the one
  // already delivered.
  await add(garageEvent('usage', { hours: 1, endedAt: '2026-03-01T14:00:00Z' }));
  expect(shown()).toEqual([]);
  // At 112.25 the deadline of 110 has passed. The due reminder has an id of its own, so the
  // earlier swipe doesn't hold it back.
  await add(garageEvent('usage', { hours: 5, endedAt: '2026-03-01T15:00:00Z' }));
  expect(shown()).toEqual(['Пора выполнить: Цепь. Срок — 110 мч.']);
  // The service moves the deadline to 122.25, and the notification for the old one is taken down.
  await add(garageEvent('service', { hours: 112.25 }));
  expect(shown()).toEqual([]);
});

it('schedules the reminders of dates for ten in the morning', async () => {
  const months = { unit: 'months', interval: 1, baselineDate: '2026-03-01' } as const;
  await add(task(months), task({ ...months, id: 'fluid', title: 'Тормозная жидкость' }));
  // Both tasks are due on 1 April with a warning 14 days before, so they share two notifications
  // instead of making four. Members are sorted by id, which puts `fluid` first.
  expect(ahead()).toEqual([
    ['Тормозная жидкость: срок 2026-04-01.\nЦепь: срок 2026-04-01.', local(3, 18, 10)],
    ['Пора выполнить: Тормозная жидкость.\nПора выполнить: Цепь.', local(4, 1, 10)],
  ]);

  // It came while the app was closed, and the rider has swiped it away since.
  setWallTime(local(3, 20, 12));
  // The system shows the warning without the app taking part. Only the stored schedule can tell
  // the next run that it has come.
  deliverNotifications(wallTime());
  await swipeAway();
  await reconcile();
  // By now the warning would be planned for at once, its morning being past, yet it must not come
  // twice. The due reminder still waits.
  expect([shown(), ahead().length]).toEqual([[], 1]);

  // Two hours before the scheduled time, but the day has come: the reminder is shown at once and
  // the scheduled one is withdrawn, so that it doesn't follow at ten.
  setWallTime(local(4, 1, 8));
  await reconcile();
  expect(shown()).toEqual([
    'Пора выполнить: Тормозная жидкость. Срок — 2026-04-01.\nПора выполнить: Цепь. Срок — 2026-04-01.',
  ]);
  expect(ahead()).toEqual([]);
});

it('counts what does not fit, and shows forty at most', async () => {
  const due = (number: number) => task({ id: `task-${number}`, title: `Работа ${number}` });
  const many = [1, 2, 3, 4, 5].map(due);
  // All five are due at once and form a single notification: three lines, then the count of the
  // other two.
  await add(garageEvent('reading', { hours: 10 }), ...many);
  expect(shown()[0]!.split('\n').slice(2)).toEqual([
    'Пора выполнить: Работа 3. Срок — 10 мч.',
    'Ещё 2 работ — в гараже.',
  ]);
  // Days past the end of June roll over into July, so there are fifty different deadlines and none
  // can share a notification with another.
  const dates = Array.from({ length: 50 }, (_, day) =>
    task({ id: `day-${day}`, unit: 'months', dueDateOverride: localDate(local(6, day + 1, 12)) }),
  );
  await add(...dates);
  expect(ahead()).toHaveLength(40);
});

it('follows the push switch and the permission of the phone', async () => {
  const { profile_id: owner } = motorcycle;
  const months = task({ unit: 'months', interval: 12 });
  await add(months);
  // The warning and the due reminder.
  expect(ahead()).toHaveLength(2);
  await storeLocalPushEnabled(owner, false);
  // Switched off by the rider is no error: the result is null, and what was scheduled is
  // withdrawn.
  expect([await reconcile(), ahead()]).toEqual([null, []]);

  setNotificationsAllowed(false);
  const text = 'Уведомления запрещены в настройках телефона. Сроки видны в гараже.';
  // The rider's wish is kept, also when the phone can't follow it.
  await storeLocalPushEnabled(owner, true);
  // A missing permission is reported as text for the rider, unlike the switch above.
  expect([await reconcile(), ahead()]).toEqual([text, []]);
  setNotificationsAllowed(true);
  // No new event is needed; the next run schedules both again.
  expect(await reconcile()).toBeNull();
  expect(ahead()).toHaveLength(2);
  // This switch is in the motorcycle's own settings. The plan is then empty, and that too
  // withdraws what was scheduled.
  expect(await add(garageEvent('settings', { notificationsEnabled: false }))).toBeNull();
  expect(ahead()).toEqual([]);
});

it('takes everything back when another account signs in, also in the middle of the work', async () => {
  await add(task({ unit: 'months', interval: 12 }), task({ id: 'due' }), garageEvent('reading'));
  expect([shown().length, ahead().length]).toEqual([1, 2]);
  const next = randomUuid();
  // Changes the account just as the old one's schedule is being written, the point where a late
  // write could leave a reminder behind. The hook is removed first, so it acts once.
  const stop = interceptStatements((sql) => {
    if (!sql.includes('INTO garage_notification_schedule')) return;
    stop();
    setSocialAuthIdentity(next);
    setGarageNotificationAccount(next);
  });
  // Still runs for the first account. Being overtaken by another sign-in is no failure, hence
  // null.
  expect(await reconcile()).toBeNull();
  await storeLocalPushEnabled(next, false);
  // Nothing of the first account may remain, neither shown nor scheduled.
  expect([shown(), ahead()]).toEqual([[], []]);
});

it('says so when the phone can not be reached, and tries again', async () => {
  // Fails each statement that touches the delivery log. The run must answer with a text for the
  // rider and not reject.
  const stop = interceptStatements((sql) => {
    if (sql.includes('garage_notification_log')) throw new Error('disk I/O error');
  });
  expect(await add(task({}), garageEvent('reading'))).toBe(
    'Не удалось обновить уведомления телефона. Сроки сохранены в гараже.',
  );
  stop();
  // The failed run didn't mark the reminder as delivered, so the next one still shows it.
  expect([await reconcile(), shown().length]).toEqual([null, 1]);
});
