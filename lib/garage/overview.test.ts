/*
 * Checks the garage overview as a pure calculation: events built here go through
 * selectGarageOverview at a fixed moment, without storage or a backend. The tests cover which
 * motorcycles are listed, where their hours come from, how tasks are ranked, and the used share of
 * an interval that this ranking rests on.
 */
import { garageEvent, garageLog } from '@/test/garage';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { GarageEvent, MaintenanceTask } from './garageEvents';
import type { MaintenanceItem } from './maintenanceItems';
import { maintenanceProgress, selectGarageOverview, selectUrgentGarageOverview } from './overview';

/**
 * Noon on 2 March 2026 in local time, since deadlines are counted from the local calendar day.
 */
const NOW = new Date(2026, 2, 2, 12).getTime();
/**
 * The ids that garageEvent fills in by default, so that events made without ids belong to `own`.
 */
const { ownerId, motorcycleId } = garageEvent('task');

const motorcycle = (id: string, changes: Partial<Motorcycle> = {}) =>
  ({
    id,
    profile_id: ownerId,
    engine_kind: 'combustion',
    is_primary: false,
    ...changes,
  }) as Motorcycle;
const own = motorcycle(motorcycleId);
/**
 * The title doubles as the id, which keeps several tasks in one log distinct.
 */
const task = (title: string, changes: Partial<MaintenanceTask> = {}) =>
  garageEvent('task', { id: title, title, ...changes });
const reading = garageEvent('reading', { hours: 100 });
const overview = (...events: GarageEvent[]) =>
  selectGarageOverview(ownerId, [own], garageLog(...events), NOW)[0]!;

it('lists the motorcycles of the account, the primary one first', () => {
  // Only `b` is moved to the front; `a` and `c` keep their given order because the sort is stable.
  // `d` belongs to another account and is dropped.
  const motorcycles = [
    motorcycle('a'),
    motorcycle('b', { is_primary: true }),
    motorcycle('c'),
    motorcycle('d', { profile_id: 'someone else' }),
  ];
  const rows = selectGarageOverview(ownerId, motorcycles, [], NOW);
  expect(rows.map((row) => row.motorcycle.id)).toEqual(['b', 'a', 'c']);
  expect(rows[0]).toMatchObject({
    hours: null,
    hoursSource: 'unknown',
    hasTemplate: false,
    attention: [],
    nextPlanned: null,
  });
  expect(selectGarageOverview(undefined, motorcycles, [], NOW)).toEqual([]);
});

// Usage that ended before the reading adds nothing to its 100 hours, while 2.5 hours after it make
// 102.5. Without a reading, the same usage counts as an estimate of 1 hour beside a task, and
// gives no hours when it stands alone.
it.each([
  ['reading', 100, [reading, garageEvent('usage', { endedAt: '2026-02-01T10:00:00Z' })]],
  [
    'combined',
    102.5,
    [reading, garageEvent('usage', { hours: 2.5, endedAt: '2026-03-02T10:00:00Z' })],
  ],
  ['estimate', 1, [garageEvent('usage'), task('Цепь')]],
  ['unknown', null, [garageEvent('usage')]],
] as const)('says that the hours come from: %s', (hoursSource, hours, events) => {
  expect(overview(...events)).toMatchObject({ hoursSource, hours });
});

// At 100 hours the first three tasks are overdue by 10, 1 and 10. Their used share is capped at 1,
// so the title decides, in Russian order, where Ё comes after Д. Масло with 2 hours left precedes
// Фильтр with 4. Among the planned tasks Вилка has used 1 - 20/80 = 0.75 and Поршень 1 - 60/80 =
// 0.25.
it('puts the most urgent work first', () => {
  const row = overview(
    garageEvent('reading', { hours: 100 }),
    task('Ёмкость бачка', { dueHoursOverride: 90 }),
    task('Диски', { dueHoursOverride: 99 }),
    task('Жгут проводки', { dueHoursOverride: 90 }),
    task('Свеча', { dueHoursOverride: 100 }),
    task('Фильтр', { dueHoursOverride: 104 }),
    task('Масло', { dueHoursOverride: 102 }),
    task('Поршень', { dueHoursOverride: 160, interval: 80 }),
    task('Вилка', { dueHoursOverride: 120, interval: 80 }),
    task('Звёзды', { enabled: false }),
  );
  const titles = (items: MaintenanceItem[]) => items.map((item) => item.task.title);
  const urgent = ['Диски', 'Ёмкость бачка', 'Жгут проводки', 'Свеча'];
  expect(titles(row.urgent)).toEqual(urgent);
  expect(titles(row.attention)).toEqual([...urgent, 'Масло', 'Фильтр']);
  expect(row.nextPlanned?.task.title).toBe('Вилка');

  // A task that is merely soon needs attention but isn't urgent, so the motorcycle is left out.
  const soon = garageLog(reading, task('Масло', { dueHoursOverride: 102 }));
  expect(selectUrgentGarageOverview(ownerId, [own], soon, NOW)).toEqual([]);
});

// 10 of 50 hours left is 0.8 used, and 3 hours past the deadline is capped at 1. For months the
// interval is measured in days: from 10 January to 10 July it is 181, even where the task says 3
// months, because a known start date wins. An overridden deadline ignores the last service and
// counts back 3 months to 10 April, which gives 91.
it.each<[number | null, object, object]>([
  [0.8, { interval: 50 }, { remaining: 10 }],
  [1, { interval: 50 }, { remaining: -3, status: 'overdue' }],
  [null, {}, { remaining: null, status: 'unknown' }],
  [null, {}, { remaining: 5, status: 'disabled' }],
  [1 - 30 / 181, { unit: 'months', interval: 6 }, { lastService: { date: '2025-01-10' } }],
  [1 - 30 / 181, { unit: 'months', interval: 3, baselineDate: '2025-01-10' }, {}],
  [
    1 - 30 / 91,
    { unit: 'months', interval: 3, dueDateOverride: '2025-07-10' },
    { lastService: { date: '2025-01-10' } },
  ],
])('has used %p of the interval of %j with %j', (share, ofTask, ofItem) => {
  const item = {
    task: { ...task('Цепь').payload, ...ofTask },
    status: 'ok',
    remaining: 30,
    dueDate: '2025-07-10',
    lastService: null,
    ...ofItem,
  } as unknown as MaintenanceItem;
  expect(maintenanceProgress(item)).toBe(share);
});
