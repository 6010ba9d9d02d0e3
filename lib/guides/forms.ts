/*
 * Checks what a rider or guide has typed before it is sent and gives back one text for each field
 * that must change. Lengths are measured directly; numbers and prices go through the throwing
 * readers of the pricing module, whose message becomes the field's text. Fields that pass are
 * dropped, so an empty object means that nothing has to change.
 */
import { errorMessage } from '@/lib/backend/errorMessage';

import { MOST_PEOPLE, parseRubles, partyNumber } from './pricing';
import type { ProgramTerms } from './records';

/** A text for each field that has to change. */
export type FormErrors = Record<string, string>;

export function textError(text: string, minimum: number, maximum: number): string | undefined {
  const { length } = text.trim();
  return length < minimum || length > maximum
    ? `Введите от ${minimum} до ${maximum} символов.`
    : undefined;
}

/** The message with which a reader of typed text fails, if it does. */
function failureOf(read: () => unknown): string | undefined {
  try {
    read();
    return undefined;
  } catch (error) {
    return errorMessage(error);
  }
}

/** Only the fields that have a text. */
export function errorsOf(fields: Record<string, string | undefined>): FormErrors {
  // An empty text counts as no failure, like undefined.
  return Object.fromEntries(
    Object.entries(fields).filter((field): field is [string, string] => !!field[1]),
  );
}

export interface RequestForm {
  /** The chosen days in words. */
  dates: string;
  note: string;
  party: string;
  rentals: string;
}

export function requestErrors(
  { dates, note, party, rentals }: RequestForm,
  maxParty = MOST_PEOPLE,
  noteOptional = false,
): FormErrors {
  // Rentals are limited by the party: for "4" the limit is 4. While the party is empty, zero or no
  // number, maxParty takes its place, so one mistake doesn't show up under both fields.
  return errorsOf({
    dates: textError(dates, 3, 200),
    note: textError(note, noteOptional ? 0 : 3, 2000),
    party: failureOf(() => partyNumber(party, maxParty)),
    rentals: failureOf(() => partyNumber(rentals, Number(party) || maxParty, 0)),
  });
}

type ProgramTexts = Pick<
  ProgramTerms,
  'title' | 'description' | 'included' | 'excluded' | 'cancellation'
>;

export function programErrors(
  form: ProgramTexts,
  price: string,
  days: string,
  party: string,
): FormErrors {
  return errorsOf({
    title: textError(form.title, 3, 100),
    description: textError(form.description, 10, 4000),
    included: textError(form.included, 3, 2000),
    excluded: textError(form.excluded, 0, 2000),
    cancellation: textError(form.cancellation, 3, 2000),
    price: failureOf(() => parseRubles(price)),
    days: failureOf(() => partyNumber(days, 30)),
    max: failureOf(() => partyNumber(party)),
  });
}
