import { publicTextFieldError } from '@/lib/publicText/publicTextPolicy';
import type { PickedPlace } from '@/lib/search/pickedPlace';

/** What a club says about itself, as its form edits it. */
export interface ClubInput {
  name: string;
  description: string;
  /** The town of `location`; alone only in clubs from before there were places. */
  city: string;
  location?: PickedPlace | null;
  discipline: 'enduro' | 'mx' | 'both';
  /** Whether riders may ask to join, or have to be invited. */
  admission: 'request' | 'invite';
}

export const EMPTY_CLUB: ClubInput = {
  name: '',
  description: '',
  city: '',
  discipline: 'enduro',
  admission: 'request',
};

function isPlaceSound({ location, city }: ClubInput): boolean {
  if (!location) return true;
  const { latitude, longitude, city: town, region } = location;
  // Not a number is not within any bounds either.
  const isOnEarth = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
  return isOnEarth && town.trim() !== '' && region.trim() !== '' && town === city;
}

/** Why a club can't be saved like this, in the rider's words; null when it can. */
export function clubInputError(input: ClubInput): string | null {
  const nameLength = input.name.trim().length;
  if (nameLength < 2 || nameLength > 80) return 'Название: от 2 до 80 символов.';
  if (input.description.length > 2000 || input.city.length > 100) {
    return 'Сократите описание или название города.';
  }
  const texts = [
    ['Название клуба', input.name],
    ['Описание клуба', input.description],
  ] as const;
  for (const [label, text] of texts) {
    const error = publicTextFieldError(text);
    if (error) return `${label}: ${error}`;
  }
  return isPlaceSound(input) ? null : 'Выберите город на карте ещё раз.';
}
