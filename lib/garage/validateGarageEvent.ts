/*
 * Decides whether an unknown value is a well-formed garage event and turns events into comparable
 * text. The envelope is checked first, then the payload against the table entry of its kind, and
 * finally the rules that tie two fields together. New events pass through the same checks as
 * stored ones and then meet a limit on the model year, the one rule that reads the clock. The
 * tables are built from small checks that return a boolean and don't throw.
 */
import { isUuid } from '@/lib/backend/uuid';
import { wallTime } from '@/lib/platform/clock';
import { calendarParts, isTimestamp } from '@/lib/time/calendar';

import type { GarageEvent, GarageEventKind, GaragePayloads } from './garageEvents';
import { isHours } from './hours';

type Fields = Record<string, unknown>;
type Check = (value: unknown) => boolean;

const FIRST_MODEL_YEAR = 1885;

/** Objects as JSON knows them: no lists, no instances of a class. */
function isPlainObject(value: unknown): value is Fields {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  // An object literal's prototype is the end of the chain, so the next step is null. A Date has
  // one more link in between and is refused. Comparing with null rather than `Object.prototype`
  // also accepts plain objects from another realm.
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/**
 * Equal counts plus every expected name leave no room for extra fields. An optional value still
 * has to be present, as null.
 */
function hasExactly(value: unknown, checks: Readonly<Record<string, Check>>): value is Fields {
  if (!isPlainObject(value)) return false;
  const names = Object.keys(checks);
  return (
    Object.keys(value).length === names.length &&
    names.every((name) => name in value && checks[name]!(value[name]))
  );
}

const isBoolean: Check = (value) => typeof value === 'boolean';
const isDate: Check = (value) => typeof value === 'string' && calendarParts(value) !== null;
const isInstant: Check = (value) => typeof value === 'string' && isTimestamp(value);
const isTaskId: Check = isText(120);

function isText(limit: number): Check {
  // The limit applies to the text as it stands, with outer spaces, in UTF-16 units; a text of
  // nothing but white space fails.
  return (value) => typeof value === 'string' && value.length <= limit && value.trim() !== '';
}

function isNote(value: unknown): boolean {
  return typeof value === 'string' && value.length <= 4000;
}

function isOneOf(...values: readonly unknown[]): Check {
  return (value) => values.includes(value);
}

function isWhole(least: number, most: number): Check {
  return (value) =>
    Number.isInteger(value) && (value as number) >= least && (value as number) <= most;
}

function orNull(check: Check): Check {
  return (value) => value === null || check(value);
}

/** A list without repeats. */
function isListOf(
  check: Check,
  least: number,
  most: number,
  keyOf = (entry: unknown) => entry,
): Check {
  // `keyOf` only affects the search for repeats: two UUIDs differing in case shrink the set from 2
  // to 1, and the list is refused.
  return (value) =>
    Array.isArray(value) &&
    value.length >= least &&
    value.length <= most &&
    value.every(check) &&
    new Set(value.map(keyOf)).size === value.length;
}

/**
 * The mapped type demands a check for each field of each kind, so a field added to a payload
 * doesn't compile until it has one here.
 */
const PAYLOADS: { [Kind in GarageEventKind]: Record<keyof GaragePayloads[Kind], Check> } = {
  settings: {
    year: orNull(isWhole(FIRST_MODEL_YEAR, 9999)),
    engineType: isOneOf('2T', '4T', null),
    fuelSystem: isOneOf('carburetor', 'injection', null),
    notificationsEnabled: isBoolean,
    warningHours: (value) => isHours(value) && value <= 1000,
    warningDays: isWhole(0, 365),
  },
  template: {
    engineType: isOneOf('2T', '4T'),
    baselineHours: orNull(isHours),
    baselineDate: orNull(isDate),
  },
  task: {
    id: isTaskId,
    title: isText(160),
    // `isHours` goes first, so the comparison only sees a number. Whole months can't be required
    // here, because this check doesn't know the unit.
    interval: (value) => isHours(value) && value > 0,
    unit: isOneOf('hours', 'months'),
    enabled: isBoolean,
    source: isOneOf('template', 'custom'),
    customInterval: isBoolean,
    baselineHours: orNull(isHours),
    baselineDate: orNull(isDate),
    dueHoursOverride: orNull(isHours),
    dueDateOverride: orNull(isDate),
  },
  service: {
    recordId: isUuid,
    taskIds: isListOf(isTaskId, 1, 200),
    date: isDate,
    hours: orNull(isHours),
    note: isNote,
  },
  service_void: { recordId: isUuid },
  reading: {
    hours: isHours,
    observedAt: isInstant,
    coveredUsageIds: isListOf(isUuid, 0, 4096, (id) => String(id).toLowerCase()),
    note: isNote,
  },
  usage: {
    hours: isHours,
    endedAt: isInstant,
    source: isOneOf('ride', 'manual'),
    sessionId: orNull(isUuid),
  },
};

/**
 * Kinds come from the table's own keys, so a name that objects merely inherit is not accepted.
 */
const ENVELOPE: Record<keyof GarageEvent, Check> = {
  id: isUuid,
  ownerId: isUuid,
  motorcycleId: isUuid,
  createdAt: isInstant,
  kind: isOneOf(...Object.keys(PAYLOADS)),
  payload: isPlainObject,
};

/**
 * Whether something from the log or the backend is an entry of a garage. It asks no clock: a phone
 * whose battery died may believe in an earlier year, and its garage must stay readable.
 */
export function isStoredGarageEvent(value: unknown): value is GarageEvent {
  // Has to come first: only a known kind makes the lookup in `PAYLOADS` below valid.
  if (!hasExactly(value, ENVELOPE)) return false;
  const { kind, payload } = value as unknown as GarageEvent;
  if (!hasExactly(payload, PAYLOADS[kind])) return false;
  // The table alone would let 12.5 months through; with this unit only whole numbers from 1 to
  // 1200 pass.
  if (kind === 'task' && payload.unit === 'months') return isWhole(1, 1200)(payload.interval);
  // A ride must name its session and a manual entry must not: both sides have to be true or both
  // false.
  if (kind === 'usage') return (payload.source === 'ride') === (payload.sessionId !== null);
  return true;
}

/** The same for a new entry, whose model year can't lie beyond the next. */
export function isGarageEvent(value: unknown): value is GarageEvent {
  if (!isStoredGarageEvent(value)) return false;
  const latestYear = new Date(wallTime()).getFullYear() + 1;
  // A year left as null counts as 0 and passes. With the clock in 2026, 2027 is the last year
  // accepted.
  return value.kind !== 'settings' || (value.payload.year ?? 0) <= latestYear;
}

/** One text for equal values: without white space, the keys of objects in order. */
export function canonical(value: unknown): string {
  // `JSON.stringify` hands the replacer the contents of what it returned, so nested objects are
  // sorted, too. Lists keep their order: `{b: [2, 1], a: 0}` becomes `{"a":0,"b":[2,1]}`.
  return JSON.stringify(value, (_key, entry: unknown) =>
    isPlainObject(entry)
      ? Object.fromEntries(Object.entries(entry).sort(([a], [b]) => (a < b ? -1 : 1)))
      : entry,
  );
}
