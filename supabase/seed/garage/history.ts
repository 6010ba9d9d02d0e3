import type { EngineType } from '@/lib/reference/referenceRecords';
import {
  DEFAULT_GARAGE_SETTINGS,
  type GarageEvent,
  type GarageEventInput,
  type MaintenanceTask,
} from '@/lib/garage/garageEvents';
import { freezeTemplateTasks } from '@/lib/garage/projection';

/* What riders who look after their motorcycles have written down. */

export interface SeedMotorcycle {
  id: string;
  ownerId: string;
  /** The rider's number; it decides how far each kind of work is from its deadline. */
  rider: number;
}

export interface SeedRide {
  id: string;
  finishedMs: number;
  hours: number;
}

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const NOTES: Readonly<Record<string, string>> = {
  'builtin:air-filter': 'Промыт и пропитан, запасной лежит в гараже',
  'builtin:transmission-oil': '10W-40, 800 мл',
  'builtin:engine-oil-filter': '10W-50, фильтр новый',
  'builtin:spokes-wheels': 'Подтянул две спицы сзади',
};

const moscowDate = (ms: number) => new Date(ms + 3 * HOUR).toISOString().slice(0, 10);
const tenth = (hours: number) => Math.round(hours * 10) / 10;

function createLog({ id: motorcycleId, ownerId, rider }: SeedMotorcycle, isSecond = false) {
  const events: GarageEvent[] = [];
  const place = `5eed000${isSecond ? 3 : 2}-${String(rider).padStart(4, '0')}-4000-8000-`;
  const nextId = () => place + String(events.length + 1).padStart(12, '0');
  const add = (input: GarageEventInput, atMs: number, id = nextId()) => {
    const createdAt = new Date(atMs).toISOString();
    const event: GarageEvent = { ...input, id, ownerId, motorcycleId, createdAt };
    events.push(event);
    return event;
  };
  return { events, nextId, add };
}

/** The share of its interval that the rider has used up of a kind of work, from 10 to 110 %. */
const usedShare = (rider: number, place: number) => (((rider * 7 + place * 5) % 11) + 1) / 10;

/**
 * After which rides the work was done: the last time `interval * share` ago, and before that
 * whenever it was due. `hours` counts from the first ride to the end of each.
 */
function serviceRides(hours: readonly number[], interval: number, share: number): number[] {
  const rides: number[] = [];
  let latest = (hours.at(-1) ?? 0) - interval * share;
  for (;;) {
    const ride = hours.findLastIndex((total) => total <= latest);
    if (ride < 0) return rides;
    rides.push(ride);
    latest = hours[ride]! - interval;
  }
}

/** The log of a motorcycle since the first of its rides, which come oldest first. */
export function garageHistory(
  motorcycle: SeedMotorcycle,
  engineType: EngineType,
  rides: readonly SeedRide[],
  nowMs: number,
): GarageEvent[] {
  const { rider } = motorcycle;
  const { events, add, nextId } = createLog(motorcycle);
  const beginMs = (rides[0]?.finishedMs ?? nowMs) - 2 * DAY;
  const beginHours = 24 + rider * 11.5;
  let step = 0;
  const begin = (input: GarageEventInput) => add(input, beginMs + (step += 1));

  const year = 2024 - (rider % 4);
  begin({
    kind: 'settings',
    payload: { ...DEFAULT_GARAGE_SETTINGS, year, engineType, fuelSystem: 'injection' },
  });
  // The demo rider's brake fluid is due in ten days; others have more time.
  const baselineDate = moscowDate(nowMs - (395 - 40 * rider) * DAY);
  const choice = { engineType, baselineHours: beginHours, baselineDate };
  const tasks = freezeTemplateTasks([], begin({ kind: 'template', payload: choice }));
  for (const payload of tasks) begin({ kind: 'task', payload });
  const observedAt = new Date(beginMs).toISOString();
  const reading = { hours: beginHours, observedAt, coveredUsageIds: [], note: '' };
  begin({ kind: 'reading', payload: reading });

  let total = 0;
  const totals = rides.map(({ hours }) => (total += hours));
  const services = new Map<number, string[]>();
  tasks.forEach(({ id, unit, interval }, place) => {
    if (unit === 'months') return;
    for (const ride of serviceRides(totals, interval, usedShare(rider, place))) {
      services.set(ride, [...(services.get(ride) ?? []), id]);
    }
  });
  rides.forEach(({ id, hours, finishedMs }, ride) => {
    const endedAt = new Date(finishedMs).toISOString();
    const usage = { hours, endedAt, source: 'ride', sessionId: id } as const;
    add({ kind: 'usage', payload: usage }, finishedMs, id);
    const taskIds = services.get(ride);
    if (!taskIds) return;
    const work = {
      recordId: nextId(),
      taskIds,
      date: moscowDate(finishedMs),
      hours: tenth(beginHours + totals[ride]!),
      note: NOTES[taskIds[0]!] ?? '',
    };
    add({ kind: 'service', payload: work }, finishedMs + HOUR);
  });
  return events;
}

/** An electric motorcycle for the evenings: no general plan, and time that is entered by hand. */
export function electricHistory(motorcycle: SeedMotorcycle, nowMs: number): GarageEvent[] {
  const { events, add, nextId } = createLog(motorcycle, true);
  const beginMs = nowMs - 60 * DAY;
  const work: [title: string, interval: number, unit: MaintenanceTask['unit']][] = [
    ['Цепь: чистка и смазка', 8, 'hours'],
    ['Тормозные колодки (осмотр)', 25, 'hours'],
    ['Разъёмы и уплотнения батареи', 6, 'months'],
  ];
  work.forEach(([title, interval, unit], place) => {
    const payload: MaintenanceTask = {
      id: nextId(),
      title,
      interval,
      unit,
      enabled: true,
      source: 'custom',
      customInterval: true,
      baselineHours: null,
      baselineDate: null,
      dueHoursOverride: null,
      dueDateOverride: null,
    };
    add({ kind: 'task', payload }, beginMs + place);
  });
  for (const [daysAgo, hours] of [
    [44, 1.5],
    [30, 2],
    [16, 1.25],
    [6, 0.75],
  ] as const) {
    const endedAt = new Date(nowMs - daysAgo * DAY).toISOString();
    const usage = { hours, endedAt, source: 'manual', sessionId: null } as const;
    add({ kind: 'usage', payload: usage }, nowMs - daysAgo * DAY);
  }
  return events;
}
