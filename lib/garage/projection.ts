import { instantOf } from '@/lib/time/calendar';
import { isElectricMotorcycle, type Motorcycle } from '@/lib/motorcycles/motorcycle';

import { engineHours, type EngineHours } from './engineHours';
import {
  DEFAULT_GARAGE_SETTINGS,
  type GarageEvent,
  type GarageEventOf,
  type GarageSettings,
  type MaintenanceTask,
} from './garageEvents';
import { getLegacyTemplateTasks, getTemplateTasks } from './templateTasks';
import { canonical, isStoredGarageEvent } from './validateGarageEvent';

/** A service as its last correction left it. */
export interface ServiceRecord {
  id: string;
  taskIds: string[];
  date: string;
  hours: number | null;
  note: string;
  updatedAt: string;
  /** Cancelled; it stays in the history and counts for nothing. */
  voided: boolean;
}

export interface GarageProjection {
  settings: GarageSettings;
  hasTemplate: boolean;
  tasks: MaintenanceTask[];
  /** The newest first, cancelled ones included. */
  services: ServiceRecord[];
  hours: EngineHours;
}

type Override = 'dueHoursOverride' | 'dueDateOverride';

interface TaskEntry {
  task: MaintenanceTask;
  /** What the rider wants; a template of the other engine type switches the task off regardless. */
  isWanted: boolean;
  firstSeen: string;
  /** Where in the log each deadline was set by hand. */
  setAt: Record<Override, number>;
}

interface RecordEntry {
  record: ServiceRecord;
  /** Corrections don't move a service behind a deadline that was set after it. */
  firstAt: number;
}

interface Walk {
  settings: GarageSettings;
  hasTemplate: boolean;
  tasks: Map<string, TaskEntry>;
  records: Map<string, RecordEntry>;
}

const compare = <Value extends string | number>(a: Value, b: Value) => (a < b ? -1 : a > b ? 1 : 0);

/** The same order on every device; of events that share an id the first counts. */
function inOrder(events: readonly GarageEvent[]): GarageEvent[] {
  const seen = new Set<string>();
  return events
    .filter(isStoredGarageEvent)
    .map((event) => ({ event, at: instantOf(event.createdAt)! }))
    .sort(
      (a, b) =>
        a.at - b.at ||
        compare(a.event.id, b.event.id) ||
        compare(canonical(a.event), canonical(b.event)),
    )
    .map(({ event }) => event)
    .filter(({ id }) => !seen.has(id.toLowerCase()) && seen.add(id.toLowerCase()));
}

function utcDate(timestamp: string): string {
  return new Date(instantOf(timestamp)!).toISOString().slice(0, 10);
}

/** A deadline set by hand, until a service that was recorded after it. */
function currentOverride<Name extends Override>(
  { task, setAt }: TaskEntry,
  name: Name,
  records: Walk['records'],
): MaintenanceTask[Name] {
  const wasServiced = [...records.values()].some(
    ({ record, firstAt }) =>
      !record.voided && firstAt > setAt[name] && record.taskIds.includes(task.id),
  );
  return wasServiced ? null : task[name];
}

function applyTemplate(
  walk: Walk,
  { payload, createdAt }: GarageEventOf<'template'>,
  position: number,
  plan: readonly MaintenanceTask[],
): void {
  const { engineType, baselineHours, baselineDate } = payload;
  walk.hasTemplate = true;
  walk.settings = { ...walk.settings, engineType };
  const planned = new Set(plan.map(({ id }) => id));
  for (const { task } of walk.tasks.values()) {
    if (task.source === 'template' && !planned.has(task.id)) task.enabled = false;
  }
  for (const task of plan) {
    const entry = walk.tasks.get(task.id);
    if (!entry) {
      walk.tasks.set(task.id, {
        task: { ...task, baselineHours, baselineDate },
        isWanted: true,
        firstSeen: utcDate(createdAt),
        setAt: { dueHoursOverride: position, dueDateOverride: position },
      });
    } else if (entry.task.source === 'template') {
      entry.task.enabled = entry.isWanted;
      if (entry.task.customInterval) continue;
      entry.task.interval = task.interval;
      entry.task.unit = task.unit;
    }
  }
}

function applyTask(
  { tasks, records }: Walk,
  { payload, createdAt }: GarageEventOf<'task'>,
  position: number,
): void {
  const earlier = tasks.get(payload.id);
  const task = { ...payload };
  const setAt = { dueHoursOverride: position, dueDateOverride: position };
  // A form saves the deadline that it showed. Unless the rider changed it, the earlier one goes on,
  // so that it comes back when the service that ended it is cancelled.
  if (earlier && task.dueHoursOverride === currentOverride(earlier, 'dueHoursOverride', records)) {
    task.dueHoursOverride = earlier.task.dueHoursOverride;
    setAt.dueHoursOverride = earlier.setAt.dueHoursOverride;
  }
  if (earlier && task.dueDateOverride === currentOverride(earlier, 'dueDateOverride', records)) {
    task.dueDateOverride = earlier.task.dueDateOverride;
    setAt.dueDateOverride = earlier.setAt.dueDateOverride;
  }
  const firstSeen = earlier?.firstSeen ?? utcDate(createdAt);
  tasks.set(task.id, { task, isWanted: payload.enabled, firstSeen, setAt });
}

function applyService(
  { records }: Walk,
  { payload, createdAt }: GarageEventOf<'service'>,
  position: number,
): void {
  const { recordId, taskIds, ...work } = payload;
  const id = recordId.toLowerCase();
  records.set(id, {
    record: { ...work, id, taskIds: [...taskIds], updatedAt: createdAt, voided: false },
    firstAt: records.get(id)?.firstAt ?? position,
  });
}

function voidService({ records }: Walk, event: GarageEventOf<'service_void'>): void {
  const entry = records.get(event.payload.recordId.toLowerCase());
  if (entry) Object.assign(entry.record, { voided: true, updatedAt: event.createdAt });
}

function finishedTask(entry: TaskEntry, records: Walk['records']): MaintenanceTask {
  return {
    ...entry.task,
    baselineHours: entry.task.baselineHours ?? 0,
    baselineDate: entry.task.baselineDate ?? entry.firstSeen,
    dueHoursOverride: currentOverride(entry, 'dueHoursOverride', records),
    dueDateOverride: currentOverride(entry, 'dueDateOverride', records),
  };
}

function newestFirst(a: ServiceRecord, b: ServiceRecord): number {
  return (
    compare(b.date, a.date) ||
    (b.hours ?? -1) - (a.hours ?? -1) ||
    instantOf(b.updatedAt)! - instantOf(a.updatedAt)! ||
    compare(b.id, a.id)
  );
}

/** `chosenNow` is the one template event that reads by today's catalog. */
function projectWithTemplate(
  events: readonly GarageEvent[],
  chosenNow: GarageEvent | null,
): GarageProjection {
  const ordered = inOrder(events);
  const walk: Walk = {
    settings: DEFAULT_GARAGE_SETTINGS,
    hasTemplate: false,
    tasks: new Map(),
    records: new Map(),
  };
  ordered.forEach((event, position) => {
    if (event.kind === 'settings') walk.settings = event.payload;
    if (event.kind === 'template') {
      const tasksOf = event === chosenNow ? getTemplateTasks : getLegacyTemplateTasks;
      applyTemplate(walk, event, position, tasksOf(event.payload.engineType));
    }
    if (event.kind === 'task') applyTask(walk, event, position);
    if (event.kind === 'service') applyService(walk, event, position);
    if (event.kind === 'service_void') voidService(walk, event);
  });
  const { settings, hasTemplate, tasks, records } = walk;
  return {
    settings: { ...settings },
    hasTemplate,
    tasks: [...tasks.values()].map((entry) => finishedTask(entry, records)),
    services: [...records.values()].map(({ record }) => record).sort(newestFirst),
    hours: engineHours(ordered, tasks.size > 0),
  };
}

/**
 * What the log of one motorcycle adds up to: its settings, tasks, services and engine hours. The
 * order in which the events are given doesn't matter.
 */
export function projectGarage(
  events: readonly GarageEvent[],
  motorcycle?: Pick<Motorcycle, 'engine_kind'> | null,
): GarageProjection {
  const projection = projectWithTemplate(events, null);
  if (!isElectricMotorcycle(motorcycle)) return projection;
  return {
    ...projection,
    hasTemplate: false,
    settings: { ...projection.settings, engineType: null, fuelSystem: null },
    tasks: projection.tasks.map((task) =>
      task.source === 'template' ? { ...task, enabled: false } : task,
    ),
  };
}

/**
 * The task events that follow a new template event. They write today's catalog into the log, and
 * switch off what only the fixed plan has.
 */
export function freezeTemplateTasks(
  earlier: readonly GarageEvent[],
  chosen: GarageEvent,
): MaintenanceTask[] {
  if (chosen.kind !== 'template') return [];
  const events = [...earlier, chosen];
  const wanted = projectWithTemplate(events, chosen).tasks;
  const fixed = projectGarage(events).tasks;
  const isOffAnyway = ({ id }: MaintenanceTask) =>
    fixed.some((task) => task.id === id && !task.enabled);
  return [
    ...wanted.filter((task) => task.enabled || !isOffAnyway(task)),
    ...fixed
      .filter((task) => task.enabled && !wanted.some(({ id }) => id === task.id))
      .map((task) => ({ ...task, enabled: false })),
  ];
}
