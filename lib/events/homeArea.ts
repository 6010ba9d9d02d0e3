import { RiderError } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { DEFAULT_RIDE_RADIUS_KM, isRideRadiusKm } from '@/lib/geo/discoveryRadius';
import { placeLabel, type PickedPlace } from '@/lib/search/pickedPlace';
import type { SocialPreferences } from '@/lib/social/preferences';

import { validPoint } from './discovery';
import { defaultDiscoveryFilters } from './discoveryFilters';
import type { DiscoveryFilters } from './discoveryItem';

/**
 * Where the rider goes riding: a point with a radius around it, or a whole region, which has no
 * point. The events tab opens on it, and the rider is told of new outings there.
 */
export interface EventHomeArea {
  /** Empty for a region, and for a point outside any town. */
  city: string;
  region: string;
  /** Both or neither are null. */
  latitude: number | null;
  longitude: number | null;
  /** Of a region it is kept, but not searched by. */
  radiusKm: number;
}

/** The codes of this area's failures, whose messages are for the rider. */
export const HOME_AREA_CODES = ['home_area_invalid', 'home_area_damaged', 'home_area_account'];

export function isShortText(value: unknown): value is string {
  return typeof value === 'string' && value.length <= 100;
}

export function isName(value: unknown): value is string {
  return isShortText(value) && value.trim() !== '';
}

function isPointArea(
  area: EventHomeArea,
): area is EventHomeArea & { latitude: number; longitude: number } {
  return area.latitude !== null;
}

export function isEventHomeArea(value: unknown): value is EventHomeArea {
  if (!isRecord(value)) return false;
  const { city, region, latitude, longitude, radiusKm } = value;
  const isPlaced =
    (latitude === null && longitude === null) ||
    (typeof latitude === 'number' &&
      typeof longitude === 'number' &&
      validPoint({ latitude, longitude }));
  return isShortText(city) && isName(region) && isPlaced && isRideRadiusKm(radiusKm);
}

export function normalizeHomeArea(value: unknown): EventHomeArea {
  if (!isEventHomeArea(value)) {
    const text = 'Выберите место и введите радиус от 1 до 20 000 км.';
    throw new RiderError('home_area_invalid', text);
  }
  return { ...value, city: value.city.trim(), region: value.region.trim() };
}

export function homeAreaFromPlace(
  place: PickedPlace,
  radiusKm = DEFAULT_RIDE_RADIUS_KM,
): EventHomeArea {
  const { city, region, latitude, longitude, searchArea } = place;
  const isRegion = searchArea && !searchArea.cityId;
  return normalizeHomeArea(
    isRegion
      ? { city: '', region, latitude: null, longitude: null, radiusKm }
      : { city, region, latitude, longitude, radiusKm },
  );
}

/** Null when the row says nothing that can be used. */
export function homeAreaFromPreferences(row: SocialPreferences | null): EventHomeArea | null {
  if (!row) return null;
  const area = {
    city: row.city,
    region: row.region,
    latitude: row.ride_latitude ?? null,
    longitude: row.ride_longitude ?? null,
    radiusKm: row.ride_radius_km ?? DEFAULT_RIDE_RADIUS_KM,
  };
  return isEventHomeArea(area) ? normalizeHomeArea(area) : null;
}

export function homeAreaPreferencesPatch({
  city,
  region,
  latitude,
  longitude,
  radiusKm,
}: EventHomeArea) {
  return {
    city,
    region,
    ride_latitude: latitude,
    ride_longitude: longitude,
    ride_radius_km: radiusKm,
  } satisfies Partial<SocialPreferences>;
}

/** Laid over the filters of the events tab, it points them at home. */
export function homeAreaDiscoveryPatch(area: EventHomeArea | null) {
  const elsewhere = { area: undefined, origin: undefined, sortOrigin: undefined };
  const patch = { ...elsewhere, areaScope: 'region' } satisfies Partial<DiscoveryFilters>;
  if (!area) return { ...patch, location: 'anywhere', radiusKm: DEFAULT_RIDE_RADIUS_KM } as const;
  const { city, region, radiusKm } = area;
  const label = placeLabel(city, region);
  if (isPointArea(area)) {
    const { latitude, longitude } = area;
    return {
      ...patch,
      location: 'nearby',
      radiusKm,
      origin: { latitude, longitude, label },
    } as const;
  }
  const place = { city, region, country: null, label, latitude: NaN, longitude: NaN };
  return { ...patch, location: 'area', radiusKm, area: place } as const;
}

export function homeAreaFilters(area: EventHomeArea | null): DiscoveryFilters {
  return { ...defaultDiscoveryFilters(), ...homeAreaDiscoveryPatch(area) };
}

/** Whether the filters look at home, whatever else they ask for. */
export function isDiscoveryAtHome(filters: DiscoveryFilters, home: EventHomeArea | null): boolean {
  const { location, areaScope, area, origin, radiusKm } = filters;
  if (!home) return location === 'anywhere';
  if (!isPointArea(home)) {
    return location === 'area' && areaScope === 'region' && area?.region === home.region;
  }
  return (
    location === 'nearby' &&
    origin?.latitude === home.latitude &&
    origin.longitude === home.longitude &&
    radiusKm === home.radiusKm
  );
}
