import { DEFAULT_TIMEZONE, eventInstant, eventLocalParts } from '@/lib/events/eventZone';
import type { GeoPoint } from '@/lib/geo/coordinate';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { serverTime } from '@/lib/time/serverTime';

import { FormCheck, isTripLength, type Reading } from './formCheck';
import { MOST_PEOPLE, parseRubles, partyNumber } from './pricing';
import type { GuideProgram, OfferTerms, ProgramTerms } from './records';

/** What a guide sets for one trip of a route. */
export interface TripInput {
  program_id: string | null;
  /** Of the route whose price the guide has seen; none while riders have applied for another one. */
  program_revision?: number;
  starts_at: string;
  ends_at: string;
  timezone: string;
  place: PickedPlace;
  meeting: string;
  /** Where exactly the company meets, if the guide has marked it on the map. */
  coordinate?: GeoPoint | null;
  capacity: number;
  minimum: number;
  /** Of a trip that is there already: its terms as they were. */
  pricing?: ProgramTerms;
}

export type SavedTrip = TripInput & { pricing: ProgramTerms };

/** How many go, and how many of them need a motorcycle. */
export interface Company {
  party: number;
  rentals: number;
}

/** The form while it is filled in. Of the last seven fields only offers know. */
export interface TripForm {
  program: string | null;
  timezone: string;
  startDate: string;
  startTime: string;
  /** Empty for a trip that ends on the day it starts. */
  endDate: string;
  endTime: string;
  place: PickedPlace | null;
  meeting: string;
  coordinate: GeoPoint | null;
  /** Places of an open trip, people of an agreed one. */
  capacity: string;
  minimum: string;
  rentals: string;
  total: string;
  included: string;
  excluded: string;
  cancellation: string;
  expiryDate: string;
  expiryTime: string;
}

const conditionsOf = (terms?: ProgramTerms) => ({
  included: terms?.included ?? '',
  excluded: terms?.excluded ?? '',
  cancellation: terms?.cancellation ?? '',
});

export function tripForm(
  programs: readonly GuideProgram[],
  saved?: SavedTrip,
  company?: Company,
): TripForm {
  const program = saved ? saved.program_id : (programs[0]?.id ?? null);
  const zone = saved?.timezone ?? DEFAULT_TIMEZONE;
  const start = saved ? eventLocalParts(saved.starts_at, zone) : { date: '', time: '09:00' };
  const end = saved ? eventLocalParts(saved.ends_at, zone) : { date: '', time: '18:00' };
  return {
    program,
    timezone: zone,
    startDate: start.date,
    startTime: start.time,
    endDate: end.date,
    endTime: end.time,
    place: saved?.place ?? null,
    meeting: saved?.meeting ?? '',
    coordinate: saved?.coordinate ?? null,
    capacity: String(company?.party ?? saved?.capacity ?? 8),
    minimum: String(saved?.minimum ?? 1),
    rentals: String(company?.rentals ?? 0),
    total: '',
    ...conditionsOf(programs.find(({ id }) => id === program)?.data),
    expiryDate: '',
    expiryTime: '18:00',
  };
}

/** Another route brings its own conditions along. */
export function withProgram(form: TripForm, program: GuideProgram): TripForm {
  return { ...form, program: program.id, ...conditionsOf(program.data) };
}

interface Plan {
  starts_at: string;
  ends_at: string;
  timezone: string;
  place: PickedPlace;
}

/** Route, place and time, which stay as they are once riders have applied for them. */
function readPlan(
  check: FormCheck,
  form: TripForm,
  program: GuideProgram | undefined,
  locked?: SavedTrip,
): Plan {
  const { errors } = check;
  const { place, timezone } = form;
  if (!place) errors.place = 'Выберите город или регион поездки.';
  if (locked) return locked;
  if (!program) errors.program = 'Выберите опубликованный маршрут.';
  const starts_at = check.read(
    'date',
    () => eventInstant(form.startDate, form.startTime, timezone),
    '',
    'Выберите дату и время начала.',
  );
  if (starts_at && Date.parse(starts_at) <= serverTime()) {
    errors.date = 'Начало поездки должно быть в будущем.';
  }
  const ends_at = check.read(
    'endDate',
    () => eventInstant(form.endDate || form.startDate, form.endTime, timezone),
    '',
    'Выберите дату и время окончания.',
  );
  if (!errors.date && !errors.endDate && !isTripLength(starts_at, ends_at)) {
    errors.endDate = 'Продолжительность поездки — от 15 минут до 30 дней.';
  }
  return { starts_at, ends_at, timezone, place: place! };
}

/** The trip that opens to riders, or what its guide has changed. `locked`: riders have applied. */
export function readTrip(
  form: TripForm,
  programs: readonly GuideProgram[],
  saved?: SavedTrip,
  locked = false,
): Reading<TripInput> {
  const check = new FormCheck();
  const program = programs.find(({ id }) => id === form.program);
  const kept = locked ? saved : undefined;
  const { starts_at, ends_at, timezone, place } = readPlan(check, form, program, kept);
  const most = kept?.pricing.max_party ?? program?.data.max_party ?? MOST_PEOPLE;
  const capacity = check.read('capacity', () => partyNumber(form.capacity, most), 1);
  const minimum = check.read('minimum', () => partyNumber(form.minimum, capacity), 1);
  if (!kept && program?.data.price_from) {
    check.errors.program = 'Для набора группы выберите маршрут с точной ценой.';
  }
  const meeting = check.text('meeting', form.meeting, 1, 2000);
  return check.result({
    program_id: form.program,
    ...(!kept && program && { program_revision: program.revision }),
    starts_at,
    ends_at,
    timezone,
    place,
    meeting,
    coordinate: form.coordinate,
    capacity,
    minimum,
    ...(saved && { pricing: saved.pricing }),
  });
}

/** Exact terms for one company that has asked for a trip of its own. */
export function readTripOffer(
  form: TripForm,
  programs: readonly GuideProgram[],
): Reading<OfferTerms> {
  const check = new FormCheck();
  const { errors } = check;
  const program = programs.find(({ id }) => id === form.program);
  const plan = readPlan(check, form, program);
  const most = program?.data.max_party ?? MOST_PEOPLE;
  const party = check.read('party', () => partyNumber(form.capacity, most), 1);
  const meeting = check.text('meeting', form.meeting, 1, 2000);
  const rentals = check.read('rentals', () => partyNumber(form.rentals, party, 0), 0);
  if (rentals > 0 && program && !program.data.rental) {
    errors.rentals = 'В этом маршруте нет аренды. Выберите маршрут с арендой или укажите 0.';
  }
  const total = check.read('total', () => parseRubles(form.total), 0);
  const included = check.text('included', form.included, 3, 2000);
  const excluded = check.text('excluded', form.excluded, 0, 2000);
  const cancellation = check.text('cancel', form.cancellation, 3, 2000);
  const expires_at = check.read(
    'expires',
    () => eventInstant(form.expiryDate, form.expiryTime, form.timezone),
    '',
    'Выберите дату и время, до которых действует предложение.',
  );
  const expiry = Date.parse(expires_at);
  if (expiry <= serverTime() || expiry > Date.parse(plan.starts_at)) {
    errors.expires = 'Срок принятия должен быть в будущем, до начала поездки.';
  }
  return check.result({
    ...plan,
    program_id: program?.id ?? '',
    meeting,
    capacity: party,
    minimum: 1,
    party_size: party,
    rentals,
    total_minor: total,
    included,
    excluded,
    cancellation,
    expires_at,
  });
}
