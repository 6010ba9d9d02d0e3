import type { SearchGeography } from './geography';

/** The value of every field that asks where something is. */
export interface PickedPlace {
  latitude: number;
  longitude: number;
  /** Empty for a point outside any town, where such points are allowed, and for a whole region. */
  city: string;
  region: string;
  country: string | null;
  label: string;
  /** Only of a town or region that was chosen in the search. */
  searchArea?: SearchGeography;
}

export function cleanText(text: string | null | undefined): string {
  return (text ?? '').trim().replace(/\s+/g, ' ');
}

export function placeLabel(
  city: string | null | undefined,
  region: string | null | undefined,
): string {
  return [...new Set([cleanText(city), cleanText(region)])].filter(Boolean).join(', ');
}
