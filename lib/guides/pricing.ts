/*
 * Reads typed sums and counts, works out what a company pays, and words prices for the screen. The
 * readers and `totalPrice` throw an error whose message can be shown as it is; `bookingPlaces`
 * catches it and hands it on as a field.
 */
import { rublesText } from '@/lib/money/rubles';

import type { OfferTerms, PriceTerms, ProgramTerms } from './records';

/* Sums are whole kopecks and become rubles only here. Failures are written for the rider. */

const MOST_KOPECKS = 1_000_000_000;
const MOST_DAYS = 30;
export const MOST_PEOPLE = 50;

const isWithin = (value: number, least: number, most: number) =>
  Number.isInteger(value) && value >= least && value <= most;

export function parseRubles(text: string): number {
  // A decimal comma is taken as a point, but only the first one, so "1,234,5" fails the pattern,
  // as does "1 500" with its space.
  const written = text.trim().replace(',', '.');
  if (!/^\d{1,8}(\.\d{1,2})?$/.test(written)) {
    throw new Error('Укажите стоимость в рублях, не более двух знаков после запятой.');
  }
  // Rounding is needed because 1.15 * 100 gives 114.99999999999999 in floating point, not 115.
  const kopecks = Math.round(Number(written) * 100);
  // The pattern lets eight digits through, while the limit is 10 million rubles.
  if (kopecks > MOST_KOPECKS) throw new Error('Стоимость слишком велика.');
  return kopecks;
}

/** For the whole company, in kopecks. */
export function totalPrice(terms: PriceTerms, party: number): number {
  const { price_minor: price, price_unit: unit, price_period: period, days } = terms;
  if (
    !isWithin(party, 1, MOST_PEOPLE) ||
    !isWithin(price, 0, MOST_KOPECKS) ||
    !isWithin(days, 1, MOST_DAYS)
  ) {
    throw new Error('Проверьте цену, число дней и участников.');
  }
  // At 500 000 per person and day, two people on a three-day route pay 3 000 000; per group and
  // trip it stays 500 000.
  return price * (unit === 'person' ? party : 1) * (period === 'day' ? days : 1);
}

/** Reads how many people, days or motorcycles were typed. */
export function partyNumber(text: string, maximum = MOST_PEOPLE, minimum = 1): number {
  if (!/^\d{1,2}$/.test(text.trim())) throw new Error('Укажите целое число участников.');
  const count = Number(text);
  if (count < minimum || count > maximum) {
    throw new Error(`Допустимо от ${minimum} до ${maximum}.`);
  }
  return count;
}

export const rubles = (kopecks: number) => rublesText(kopecks / 100);

/** "от 5 000 ₽ / чел. / поездка" */
export function priceLabel(terms: PriceTerms): string {
  const unit = terms.price_unit === 'person' ? 'чел.' : 'группа';
  const period = terms.price_period === 'day' ? 'день' : 'поездка';
  return `${terms.price_from ? 'от ' : ''}${rubles(terms.price_minor)} / ${unit} / ${period}`;
}

/** What an offer leaves to be paid besides; early offers leave that to the route. */
export function offerExcluded(
  offer: Pick<OfferTerms, 'excluded'> & { program?: Pick<ProgramTerms, 'excluded'> },
): string {
  return offer.excluded ?? offer.program?.excluded ?? '';
}

export interface BookingPlaces {
  count?: number;
  /** Free places. */
  remaining: number;
  error: string;
}

/**
 * With capacity 8, 6 used and "3" typed, this gives count 3, remaining 2 and an error. `count` is
 * missing when the text can't be read or exceeds the whole capacity.
 */
export function bookingPlaces(party: string, capacity: number, used: number): BookingPlaces {
  const remaining = Math.max(0, capacity - used);
  try {
    const count = partyNumber(party, capacity);
    const error =
      count > remaining
        ? `Для компании нужно ${count} мест, свободно ${remaining}. Уменьшите компанию или обсудите другую поездку с гидом.`
        : '';
    return { count, remaining, error };
  } catch (error) {
    return { remaining, error: (error as Error).message };
  }
}
