/*
 * Checks what a motorcycle's event log adds up to: settings, tasks, services and engine hours. The
 * cases build events with a fixture, put them in a log, run projectGarage and mostly look at one
 * task through getMaintenanceItems, because deadlines and statuses are worked out there and not in
 * the projection. The later cases cover what depends on order: deadlines set by hand, corrected
 * and cancelled services, and a change of engine type. One case swaps the shared maintenance
 * catalog and puts it back, and the case after it reads that same catalog.
 */
import { getMaintenanceTemplate } from '@/lib/reference/maintenanceTemplates';
import { replaceReference } from '@/lib/reference/referenceData';
import { garageEvent as event, garageLog as log } from '@/test/garage';

import type { GarageEvent, MaintenanceTask } from './garageEvents';
import { getMaintenanceItems, getMaintenanceWarningThreshold } from './maintenanceItems';
import { freezeTemplateTasks, projectGarage } from './projection';
import { getLegacyTemplateTasks, getTemplateTasks } from './templateTasks';

/**
 * Local noon on 2 March 2026 (months count from 0), one day after the date from which the
 * template's tasks run.
 */
const NOON = new Date(2026, 2, 2, 12).getTime();
/**
 * Gives each ride a session id of its own, since two usage events with the same session count as
 * one ride.
 */
const ride = (hours: number, endedAt: string, changes = {}) =>
  event('usage', { hours, endedAt, source: 'ride', sessionId: event('usage').id, ...changes });

function itemOf(events: GarageEvent[], id: string, now = NOON) {
  return getMaintenanceItems(projectGarage(events), now).find(({ task }) => task.id === id)!;
}

/**
 * The ids come in the order in which tasks first entered the log, so the expected lists depend on
 * the order of the plans.
 */
function offTasks(events: GarageEvent[]): string[] {
  return projectGarage(events)
    .tasks.filter(({ enabled }) => !enabled)
    .map(({ id }) => id.replace('builtin:', ''));
}

it('knows nothing of a motorcycle without events', () => {
  expect(projectGarage([])).toEqual({
    settings: {
      year: null,
      engineType: null,
      fuelSystem: null,
      notificationsEnabled: true,
      warningHours: 5,
      warningDays: 14,
    },
    hasTemplate: false,
    tasks: [],
    services: [],
    hours: { value: null, readingValue: null, readingAt: null, estimatedHours: 0, manualHours: 0 },
  });
  // Without a reading or a task there is nothing to add to: the hour is kept as manual, but the
  // total stays unknown.
  expect(projectGarage([event('usage')]).hours).toMatchObject({ value: null, manualHours: 1 });
});

it('plans the work of a new template', () => {
  const plan = [event('template')];
  const { tasks, hours } = projectGarage(plan);
  // No reading is needed for a total of 0 here: projectGarage tells engineHours that tasks exist,
  // and the count then starts from zero.
  expect([tasks.length, hours.value]).toEqual([15, 0]);
  expect(itemOf(plan, 'builtin:air-filter')).toMatchObject({
    task: { enabled: true, baselineHours: 0, baselineDate: '2026-03-01' },
    status: 'ok',
    dueHours: 10,
    remaining: 10,
  });
  expect(itemOf(plan, 'builtin:brake-fluid')).toMatchObject({
    status: 'ok',
    dueDate: '2027-03-01',
    dueHours: null,
  });
});

// Both limits are inclusive. The warning for 10 hours starts at 5 left, so 5.1 left is still ok
// and 5 is soon; 0 left is due, and only below that is it overdue.
it.each([
  [4.9, 'ok', 5.1],
  [5, 'soon', 5],
  [10, 'due', 0],
  [12, 'overdue', -2],
])('at %d hours, an air filter for 10 is %s', (hours, status, remaining) => {
  const events = log(event('template'), event('reading', { hours }));
  expect(itemOf(events, 'builtin:air-filter')).toMatchObject({ status, remaining });
});

// The rider's setting is capped at half the interval: 4 hours warn at 2, while 100 hours keep the
// full 5. The month that ends on 2026-03-01 has 28 days, so it warns at 14 and not at 20.
it.each([
  ['hours', 4, null, 2],
  ['hours', 100, null, 5],
  ['months', 12, null, 20],
  ['months', 12, '2026-03-01', 20],
  ['months', 1, '2026-03-01', 14],
  ['months', 1, '0001-01-01', 14],
] as const)('warns early, for %s by %d with the deadline %s', (unit, interval, dueDate, most) => {
  const settings = { warningHours: 5, warningDays: 20 };
  expect(getMaintenanceWarningThreshold({ unit, interval }, settings, dueDate)).toBe(most);
});

// Only 1.5 and 1 from rides and 0.5 by hand are added to 100, which makes 103. Left out are the
// ride that the reading covers, the one before it, the one that ended at that very moment, and the
// second event of a session. The reading of 50 comes later in the log but was observed earlier, so
// it doesn't replace 100.
it('adds to the latest reading only what the counter has not seen', () => {
  const covered = ride(7, '2026-03-05T10:00:00Z');
  const counted = ride(1.5, '2026-03-02T10:00:00Z');
  const events = log(
    event('reading', { hours: 100, coveredUsageIds: [covered.id] }),
    covered,
    ride(2, '2026-02-28T10:00:00Z'),
    ride(4, '2026-03-01T12:00:00Z'),
    counted,
    { ...counted, id: event('usage').id },
    ride(1, '2026-03-02T10:00:00Z'),
    event('usage', { hours: 0.5, endedAt: '2026-03-02T10:00:00Z' }),
    event('reading', { hours: 50, observedAt: '2026-01-01T12:00:00Z' }),
  );
  expect(projectGarage(events).hours).toEqual({
    value: 103,
    readingValue: 100,
    readingAt: '2026-03-01T12:00:00Z',
    estimatedHours: 2.5,
    manualHours: 0.5,
  });
});

it('takes the latest service that was not cancelled, and all of them for the history', () => {
  // One id is in upper case because services are stored under the lower-case id, whatever case an
  // event uses.
  const [first, second] = [event('usage').id.toUpperCase(), event('usage').id];
  // The cancellation stands before its service and finds no record, so it does nothing: the first
  // service still counts below.
  const events = log(
    event('service_void', { recordId: first }),
    event('task'),
    event('service', { recordId: first, hours: 20 }),
    event('service', { recordId: second, hours: 25 }),
  );
  expect(itemOf(events, 'own')).toMatchObject({ dueHours: 35, lastService: { id: second } });

  // With the service at 25 hours cancelled, the one at 20 counts again: 20 + 10 = 30.
  const cancelled = log(...events, event('service_void', { recordId: second }));
  expect(itemOf(cancelled, 'own')).toMatchObject({ dueHours: 30 });
  expect(projectGarage(cancelled).services).toMatchObject([
    { id: second, voided: true, hours: 25 },
    { id: first.toLowerCase(), voided: false },
  ]);

  // A correction writes the record anew and so lifts the cancellation, but with unknown hours it
  // can't move the deadline. The service at 20 hours still gives 30.
  const corrected = log(...cancelled, event('service', { recordId: second, hours: null }));
  expect(itemOf(corrected, 'own')).toMatchObject({ dueHours: 30 });
  const unknown = log(event('task'), event('service', { hours: null }));
  expect(itemOf(unknown, 'own')).toMatchObject({ dueHours: null, status: 'unknown' });
});

it('keeps a deadline set by hand until a later service, and again when that is cancelled', () => {
  const due = (events: GarageEvent[]) => itemOf(log(...events), 'own').dueHours;
  // The service comes first in the log and the deadline second. Only a service first recorded
  // after the deadline ends it, so 77 stands.
  const byHand = [event('service'), event('task', { dueHoursOverride: 77 })];
  expect(due(byHand)).toBe(77);
  // A correction of the older service is no new one.
  expect(due([...byHand, event('service', { hours: 11 })])).toBe(77);

  const recordId = event('usage').id;
  // A new record after the deadline: 77 gives way to 30 + 10 = 40.
  const serviced = [...byHand, event('service', { recordId, hours: 30 })];
  expect(due(serviced)).toBe(40);
  // The form shows no deadline now, and saves none.
  const saved = [...serviced, event('task', { title: 'Цепь и звёзды' })];
  expect(due(saved)).toBe(40);
  // The saved form held no deadline, just as it was shown, so applyTask kept 77 and its old place
  // in the log. Cancelling the service brings it back.
  expect(due([...saved, event('service_void', { recordId })])).toBe(77);
  // 33 differs from what the form showed, so it counts as set now, after the service.
  expect(due([...serviced, event('task', { dueHoursOverride: 33 })])).toBe(33);
});

it('switches between the plans of both engines and back', () => {
  const twoStroke = event('template');
  // The rider changes one interval and switches one task off before the engine type changes. Both
  // wishes have to survive the switch.
  const events = [
    twoStroke,
    event('task', { ...getTemplateTasks('2T')[3]!, interval: 33, customInterval: true }),
    event('task', { ...getTemplateTasks('2T')[5]!, enabled: false }),
    event('task'),
    event('template', { engineType: '4T', baselineHours: 120 }),
  ];
  // Tasks that only the two-stroke plan has go off but stay in the list. The silencer packing is
  // off because the rider wanted it so.
  const fourStroke = log(...events);
  expect(offTasks(fourStroke)).toEqual([
    'transmission-oil',
    'piston-inspection',
    'silencer-packing',
    'reed-valve',
  ]);
  // A custom interval is left alone, while other shared tasks take the interval of the new plan.
  // Valve clearance is new here, so it starts at the template's 120 hours and is due at 150.
  expect(itemOf(fourStroke, 'builtin:spark-plug').task.interval).toBe(33);
  expect(itemOf(fourStroke, 'builtin:piston-replacement').task.interval).toBe(100);
  expect(itemOf(fourStroke, 'builtin:valve-clearance').dueHours).toBe(150);

  // Tasks of the first plan come on again, except the one that the rider switched off.
  const back = log(...events, event('template'));
  expect(offTasks(back)).toEqual([
    'silencer-packing',
    'engine-oil-filter',
    'valve-clearance',
    'top-end-rebuild',
  ]);
});

it('leaves an electric motorcycle its own tasks only', () => {
  const events = log(event('template'), event('task'));
  // Template tasks aren't removed for an electric motorcycle, only disabled, hence the filter
  // below.
  const { hasTemplate, settings, tasks } = projectGarage(events, { engine_kind: 'electric' });
  expect([hasTemplate, settings.engineType]).toEqual([false, null]);
  expect(tasks.filter(({ enabled }) => enabled).map(({ id }) => id)).toEqual(['own']);
});

it('gives the same result in any order, with repeats and with broken events', () => {
  const events = log(
    event('settings', { warningHours: 2 }),
    event('template'),
    event('task', { dueHoursOverride: 5 }),
    event('service'),
    event('reading'),
    event('settings', { warningHours: 3 }),
  );
  const broken = { ...events[0]!, id: 'x' };
  // Differs from its original only in the case of the id, and ids are compared in lower case, so
  // one of the two counts.
  const copy = { ...events[5]!, id: events[5]!.id.toUpperCase() };
  expect(projectGarage([broken, copy, ...events.toReversed(), ...events])).toEqual(
    projectGarage(events),
  );
});

it('writes the catalog of today into the log, for good', () => {
  const original = ['2T', '4T'].map((type) => getMaintenanceTemplate(type as '2T' | '4T')!);
  const [twoStroke, fourStroke] = original as [(typeof original)[0], (typeof original)[0]];
  const [airFilter, ...others] = twoStroke.tasks;
  const fresh = { id: 'builtin:chain', title: 'Цепь', interval: 15, unit: 'hours' };
  // Today's catalog differs in three ways: a shorter interval, one task less and one task more.
  const tasks = [{ ...airFilter!, interval: 8 }, ...others.slice(1), fresh];
  replaceReference('maintenance', [{ ...twoStroke, tasks }, fourStroke]);

  const chosen = event('template', { baselineHours: 50 });
  const frozen = freezeTemplateTasks([], chosen);
  const events = log(chosen, ...frozen.map((task) => event('task', task)));
  // The old catalog is back before the log is read, so the changed plan can only come from the
  // frozen task events. The next case needs it back too.
  replaceReference('maintenance', original);

  const enabled = (list: MaintenanceTask[]) =>
    list.filter((task) => task.enabled).map(({ id, interval }) => [id, interval]);
  expect(enabled(projectGarage(events).tasks)).toEqual(
    tasks.map(({ id, interval }) => [id, interval]),
  );
  expect(offTasks(events)).toEqual(['transmission-oil']);
  // The chain isn't in the fixed plan; its task event carries the template's 50 hours, and 50 + 15
  // = 65.
  expect(itemOf(events, 'builtin:chain').dueHours).toBe(65);
});

it('ships the plans that logs are read with', () => {
  // Old template events are read by the fixed plan, new ones by the catalog. As shipped, the two
  // must agree.
  expect([getTemplateTasks('2T'), getTemplateTasks('4T')]).toEqual([
    getLegacyTemplateTasks('2T'),
    getLegacyTemplateTasks('4T'),
  ]);
  expect(getLegacyTemplateTasks(null)).toEqual(getLegacyTemplateTasks('4T'));
});
