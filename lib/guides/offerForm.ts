/*
 * Turns a rider's request into an editable offer, and the edited text back into the terms to send.
 * The form holds a local day, a clock time and a timezone apart, and sums in rubles as text;
 * instants and kopecks exist only in the terms. The earlier offer, if there is one, takes
 * precedence over the request and the route when the form is filled. On the way back one
 * `FormCheck` goes through the fields, and its result carries either the terms or what is wrong
 * with them.
 */
import { DEFAULT_TIMEZONE, eventInstant, eventLocalParts } from '@/lib/events/eventZone';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { serverTime } from '@/lib/time/serverTime';

import { offerDeadline, shiftCalendarDate } from './dates';
import { FormCheck, isTripLength, type Reading } from './formCheck';
import { parseRubles, totalPrice } from './pricing';
import type { GuideProgram, GuideRequest, OfferTerms, ProgramTerms } from './records';

/** A guide's answer to a request for a route, while it is filled in. */
export interface OfferForm {
  timezone: string;
  startDate: string;
  startTime: string;
  endDate: string;
  endTime: string;
  place: PickedPlace | null;
  meeting: string;
  total: string;
  included: string;
  excluded: string;
  cancellation: string;
}

/** The route as the rider saw it when asking. */
export const requestedTerms = ({ data }: GuideRequest, program: GuideProgram): ProgramTerms =>
  data.program ?? program.data;

/**
 * The first day counts as a day of the trip, hence `days - 1`: three days from the 10th end on the
 * 12th, and a one-day route ends where it starts.
 */
export const lastDay = (startDate: string, { days }: ProgramTerms) =>
  shiftCalendarDate(startDate, days - 1);

/** Proposes what was offered last, or else what the rider asked for. */
export function offerForm(
  request: GuideRequest,
  program: GuideProgram,
  area: PickedPlace | null,
): OfferForm {
  const { data } = request;
  const terms = requestedTerms(request, program);
  const earlier = request.offer?.data;
  // An earlier offer is shown on the clock it was made for, so that its instants read as the hours
  // the guide typed.
  const zone = earlier?.timezone ?? DEFAULT_TIMEZONE;
  const start = earlier
    ? eventLocalParts(earlier.starts_at, zone)
    : { date: data.requested_dates?.[0] ?? '', time: '09:00' };
  const end = earlier
    ? eventLocalParts(earlier.ends_at, zone)
    : { date: lastDay(start.date, terms), time: '18:00' };
  // `??` keeps a sum of 0 that was offered or asked; the route's price is worked out only when
  // neither holds a sum.
  const total = earlier?.total_minor ?? data.total_minor ?? totalPrice(terms, data.party_size);
  const { included, cancellation } = earlier ?? terms;
  return {
    timezone: zone,
    startDate: start.date,
    startTime: start.time,
    endDate: end.date,
    endTime: end.time,
    place: earlier?.place ?? area,
    meeting: earlier?.meeting ?? 'Место встречи уточним в чате.',
    total: String(total / 100),
    included,
    excluded: earlier?.excluded ?? terms.excluded,
    cancellation,
  };
}

export const offerStart = ({ startDate, startTime, timezone }: OfferForm) =>
  eventInstant(startDate, startTime, timezone);

export function readOffer(
  form: OfferForm,
  { data }: GuideRequest,
  program: GuideProgram,
): Reading<OfferTerms> {
  const check = new FormCheck();
  const { errors } = check;
  const { timezone, place } = form;
  // The deadline depends on the start, so both are read in one step and share one message under
  // `date`.
  const [starts_at, expires_at] = check.read(
    'date',
    () => {
      const start = offerStart(form);
      return [start, offerDeadline(start, serverTime())];
    },
    ['', ''],
    'Выберите будущую дату и время начала.',
  ) as [string, string];
  // An empty end date stands for the day of the start.
  const ends_at = check.read(
    'end',
    () => eventInstant(form.endDate || form.startDate, form.endTime, timezone),
    '',
    'Проверьте окончание поездки.',
  );
  // The length is judged only once both instants are known, so a missing one keeps its own
  // message.
  if (starts_at && ends_at && !isTripLength(starts_at, ends_at)) {
    errors.end = 'Окончание должно быть позже начала; максимум 30 дней.';
  }
  if (!place) errors.place = 'Выберите место поездки.';
  const total = check.read(
    'price',
    () => parseRubles(form.total),
    0,
    'Укажите итоговую цену за всю компанию в рублях.',
  );
  // The trip is for this company alone, so its capacity is the party that asked. Only `excluded`
  // may be left empty.
  return check.result({
    program_id: program.id,
    starts_at,
    ends_at,
    timezone,
    place: place!,
    meeting: check.text('meeting', form.meeting, 1, 2000),
    capacity: data.party_size,
    minimum: 1,
    party_size: data.party_size,
    rentals: data.rentals,
    total_minor: total,
    included: check.text('included', form.included, 3, 2000),
    excluded: check.text('excluded', form.excluded, 0, 2000),
    cancellation: check.text('cancellation', form.cancellation, 3, 2000),
    expires_at,
  });
}
