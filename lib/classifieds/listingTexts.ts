/*
 * Puts a listing into words for display: its title, its price with the unit, and a line about a
 * motorcycle. Blank fields give a set phrase or drop out.
 */
import { rublesText } from '@/lib/money/rubles';

import type { Listing } from './listing';

export function listingTitle({ title, kind }: Listing): string {
  return title.trim() || (kind === 'service' ? 'Новая услуга' : 'Новый товар');
}

export function priceAmount({ price, details }: Listing): string {
  // Comes before the check for null, so it wins even where a price is given.
  if (details?.pricing === 'diagnosis') return 'После диагностики';
  if (price === null) return 'По договорённости';
  return `${details?.pricing === 'from' ? 'от ' : ''}${rublesText(price)}`;
}

/** What the price is for, where there is one. */
export function priceUnitOf({ price, priceUnit }: Listing): string {
  return price === null ? '' : priceUnit;
}

export function listingPrice(listing: Listing): string {
  return [priceAmount(listing), priceUnitOf(listing)].filter(Boolean).join(' ');
}

/** Make, model and year; empty for anything but a motorcycle. */
export function motorcycleSummary({ kind, category, details = {} }: Listing): string {
  if (kind !== 'goods' || category !== 'Мотоциклы') return '';
  const filled = (...texts: (string | undefined)[]) =>
    texts.map((text) => text?.trim()).filter(Boolean);
  const name = filled(details.brand, details.model).join(' ');
  // A blank year gives undefined here, and the last line leaves it out: "KTM 300 EXC · 2021 г."
  // becomes "KTM 300 EXC".
  const [year] = filled(details.year);
  return filled(name, year && `${year} г.`).join(' · ');
}
