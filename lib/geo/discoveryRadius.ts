/**
 * Bounds a radius in kilometres: rides take whole numbers from 1, searches any number above 0,
 * both up to the same maximum.
 */
export const DEFAULT_RIDE_RADIUS_KM = 50;
export const MAX_RIDE_RADIUS_KM = 20_000;

export function isRideRadiusKm(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 1 && Number(value) <= MAX_RIDE_RADIUS_KM;
}

/** Riders may search within half a kilometre, too. */
export function isSearchRadiusKm(value: unknown): value is number {
  return typeof value === 'number' && value > 0 && value <= MAX_RIDE_RADIUS_KM;
}
