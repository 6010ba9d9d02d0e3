/*
 * Fetches what one account may see of a rider's riding, and reads or sets the privacy choices of
 * an account. Small checks are combined into a guard for each kind of answer, and accept turns a
 * guard into the parser that callBackend receives, so callers get only answers that have passed.
 * Summary, rides and plans are unions on visibility, which must be looked at before the other
 * fields. In the calls, owner is the account that asks and riderId the rider looked at. Privacy
 * calls wait for each other per owner; the others do not.
 */
import type { RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { fieldsOf, isRecord, type Fields } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import type { ActivityPeriod } from '@/lib/history/activitySummary';
import { takeTurnsByKey } from '@/lib/platform/turns';
import { calendarParts, isTimestamp } from '@/lib/time/calendar';

/*
 * What riders see of each other's riding. The server decides how much; an answer that breaks the
 * rules below is refused as a whole.
 */

interface Hidden {
  visibility: 'hidden';
}

export interface VisibleSummary {
  visibility: 'visible';
  period: ActivityPeriod;
  timezone: string;
  /** The moment for which the figures hold. */
  as_of: string;
  totals: { rides: number; distance_m: number; duration_sec: number };
  /** Oldest first. */
  weeks: { start_date: string; duration_sec: number }[];
}
export type RiderSummary = Hidden | VisibleSummary;

/**
 * The id goes along with the time to tell apart rides that began at the same moment.
 */
export interface RideCursor {
  started_at: string;
  id: string;
}
export interface RiderRide extends RideCursor {
  type: 'free' | 'enduro';
  distance_m: number | null;
  duration_sec: number | null;
  /** The region; nothing tells the place itself. */
  area: string | null;
}
export interface VisibleRides {
  visibility: 'visible';
  items: RiderRide[];
  /** From where the next page starts; null on the last one. */
  next: RideCursor | null;
}
export type RiderRides = Hidden | VisibleRides;

/**
 * The kind decides the form of two fields: an event has a UUID and a start time, a race any text
 * as id and null as start. hasPlanTime holds answers to this.
 */
export interface RiderPlan {
  kind: 'event' | 'race';
  id: string;
  /** Null for a race, of which only the day is known. */
  starts_at: string | null;
  title: string;
  date: string;
  timezone: string | null;
  city: string | null;
  region: string | null;
  role: 'organizer' | 'going';
  audience: 'everyone' | 'friends' | 'invite';
}
export interface VisiblePlans {
  visibility: 'visible';
  items: RiderPlan[];
  /**
   * True when there are plans beyond these items. There is no cursor for them, unlike with rides.
   */
  has_more: boolean;
}
export type RiderPlans = Hidden | VisiblePlans;

export type Audience = 'everyone' | 'friends' | 'only';
export type PrivacySection = 'activity' | 'rides' | 'plans';
export type RiderPrivacy = Record<PrivacySection, Audience>;

// What counts as valid ---------------------------------------------------------------------------

type Check = (value: unknown) => boolean;
/**
 * The combined checks return a plain boolean and are cast to this type. The compiler therefore
 * does not compare them with the interfaces: a field changed in one place must be changed in the
 * other too.
 */
type Guard<Result> = (value: unknown) => value is Result;

const isText: Check = (value) => typeof value === 'string';
/**
 * Number.isFinite refuses strings, NaN and infinity without converting them. Zero passes, and so
 * do fractions.
 */
const isCount: Check = (value) => Number.isFinite(value) && (value as number) >= 0;
/**
 * Takes a bare day such as '2026-05-02' as well as a full timestamp, as both kinds of field share
 * this check.
 */
const isTime: Check = (value) =>
  typeof value === 'string' && (calendarParts(value) !== null || isTimestamp(value));
const isOneOf =
  (...values: unknown[]): Check =>
  (value) =>
    values.includes(value);
/**
 * Only null is let through in addition; a field that is missing arrives as undefined and is left
 * to the inner check.
 */
const orNull =
  (check: Check): Check =>
  (value) =>
    value === null || check(value);
/**
 * An empty list passes.
 */
const isListOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check);
/**
 * A missing field reaches its check as undefined and fails there. Fields not named here are not
 * looked at and stay in the answer, so the server may add some without breaking the app.
 */
const has =
  (fields: Record<string, Check>): Check =>
  (value) =>
    isRecord(value) && Object.entries(fields).every(([field, check]) => check(value[field]));

/** What is closed to the viewer says so, and nothing else. */
const orHidden =
  (check: Check): Check =>
  (value) =>
    fieldsOf(value).visibility === 'hidden' ||
    (fieldsOf(value).visibility === 'visible' && check(value));

const CURSOR = { started_at: isTime, id: isUuid };
const isAudience = isOneOf('everyone', 'friends', 'only');

export const isRiderSummary = orHidden(
  has({
    period: isOneOf('month', 'season', 'all'),
    timezone: isText,
    as_of: isTime,
    totals: has({ rides: isCount, distance_m: isCount, duration_sec: isCount }),
    weeks: isListOf(has({ start_date: isTime, duration_sec: isCount })),
  }),
) as Guard<RiderSummary>;
export const isRiderRides = orHidden(
  has({
    next: orNull(has(CURSOR)),
    items: isListOf(
      has({
        ...CURSOR,
        type: isOneOf('free', 'enduro'),
        distance_m: orNull(isCount),
        duration_sec: orNull(isCount),
        area: orNull(isText),
      }),
    ),
  }),
) as Guard<RiderRides>;
/**
 * Ties id and start time to the kind, which has() cannot do because it checks each field by
 * itself. It runs after has() has limited kind to two values, so whatever is not a race here is an
 * event.
 */
const hasPlanTime = ({ kind, id, starts_at: startsAt }: Fields) =>
  kind === 'race' ? isText(id) && startsAt === null : isUuid(id) && isTime(startsAt);
export const isRiderPlans = orHidden(
  has({
    has_more: isOneOf(true, false),
    items: isListOf(
      (plan) =>
        has({
          kind: isOneOf('event', 'race'),
          title: isText,
          date: isTime,
          timezone: orNull(isText),
          city: orNull(isText),
          region: orNull(isText),
          role: isOneOf('organizer', 'going'),
          audience: isOneOf('everyone', 'friends', 'invite'),
        })(plan) && hasPlanTime(fieldsOf(plan)),
    ),
  }),
) as Guard<RiderPlans>;
export const isRiderPrivacy = has({
  activity: isAudience,
  rides: isAudience,
  plans: isAudience,
}) as Guard<RiderPrivacy>;

/**
 * Throws instead of returning something empty, so a malformed answer cannot be taken for a rider
 * without rides. What passes is handed on unchanged.
 */
function accept<Result>(check: Guard<Result>): (data: unknown) => Result {
  return (data) => {
    if (!check(data)) throw new Error('invalid_rider_activity_response');
    return data;
  };
}

// Calls -------------------------------------------------------------------------------------------

const RIDES_PER_PAGE = 5;
const MOST_PLANS = 50;

export function getRiderSummary(
  owner: string,
  riderId: string,
  period: ActivityPeriod,
  options?: RequestOptions,
): Promise<RiderSummary> {
  // The zone of the device, or UTC if it names none.
  const timezone = new Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
  // owner comes after the spread, so that an owner in the options cannot replace it.
  return callBackend(
    'rider_activity_summary',
    { p_id: riderId, p_period: period, p_timezone: timezone },
    accept(isRiderSummary),
    { ...options, owner },
  );
}

/** The latest rides, or those before the cursor. */
export function getRiderRides(
  owner: string,
  riderId: string,
  cursor?: RideCursor,
  options?: RequestOptions,
): Promise<RiderRides> {
  // Both halves of the cursor are null for the first page and set for later ones; one without the
  // other is never sent.
  return callBackend(
    'rider_recent_rides',
    {
      p_id: riderId,
      p_before_time: cursor?.started_at ?? null,
      p_before_id: cursor?.id ?? null,
      p_limit: RIDES_PER_PAGE,
    },
    accept(isRiderRides),
    { ...options, owner },
  );
}

export function getRiderPlans(
  owner: string,
  riderId: string,
  options?: RequestOptions,
): Promise<RiderPlans> {
  return callBackend(
    'rider_upcoming_plans',
    { p_id: riderId, p_limit: MOST_PLANS },
    accept(isRiderPlans),
    { ...options, owner },
  );
}

/** A choice may still be on its way when its page has long been opened again. */
const privacyInTurn = takeTurnsByKey();

/**
 * One server function both reads and writes: with an empty choice it only answers, with section
 * and audience it saves first. Since both go through the same queue, a read begun after a write
 * waits for it and does not show the old choice. Owners queue separately.
 */
function askPrivacy(
  owner: string,
  choice: { p_section?: PrivacySection; p_audience?: Audience },
  options?: RequestOptions,
): Promise<RiderPrivacy> {
  const args = { p_expected_owner: owner, ...choice };
  // The request is made inside the callback, so it does not leave before its turn.
  return privacyInTurn(owner, () =>
    callBackend('rider_activity_privacy', args, accept(isRiderPrivacy), { ...options, owner }),
  );
}

export function getRiderPrivacy(owner: string, options?: RequestOptions): Promise<RiderPrivacy> {
  return askPrivacy(owner, {}, options);
}

/** Answers all three choices as the server has them now. */
export function setRiderPrivacy(
  owner: string,
  section: PrivacySection,
  audience: Audience,
): Promise<RiderPrivacy> {
  return askPrivacy(owner, { p_section: section, p_audience: audience });
}
