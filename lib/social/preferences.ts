import { asAccount } from '@/lib/account/asAccount';
import { supabase } from '@/lib/backend/client';
import { isRecord } from '@/lib/backend/record';
import { isOnEarth } from '@/lib/geo/coordinate';
import { DEFAULT_RIDE_RADIUS_KM, isRideRadiusKm } from '@/lib/geo/discoveryRadius';
import { takeTurnsByKey } from '@/lib/platform/turns';
import { placeLabel, type PickedPlace } from '@/lib/search/pickedPlace';
import { serverTime } from '@/lib/time/serverTime';

/** One row of `social_preferences`; columns the app doesn't know travel back unchanged. */
export interface SocialPreferences {
  profile_id: string;
  /** Where the rider usually rides, as opposed to the region of the profile. */
  city: string;
  region: string;
  profile_region?: string;
  experience: 'beginner' | 'intermediate' | 'advanced';
  disciplines: ('enduro' | 'mx')[];
  ride_regions: string[];
  race_regions: string[];
  discovery_enabled: boolean;
  discovery_push: boolean;
  event_push: boolean;
  nearby_ride_push: boolean;
  ride_radius_km?: number | null;
  ride_latitude?: number | null;
  ride_longitude?: number | null;
  updated_at?: string;
}

export function newSocialPreferences(profileId: string, city = ''): SocialPreferences {
  return {
    profile_id: profileId,
    city,
    region: '',
    experience: 'beginner',
    disciplines: ['enduro'],
    ride_regions: [],
    race_regions: [],
    discovery_enabled: true,
    discovery_push: true,
    event_push: true,
    nearby_ride_push: true,
    ride_radius_km: DEFAULT_RIDE_RADIUS_KM,
  };
}

/** The point around which the rider wants to hear of rides, or none. */
export function ridePreferencePlace(row: SocialPreferences): PickedPlace | null {
  const { city, region, ride_latitude, ride_longitude } = row;
  const point = { latitude: ride_latitude!, longitude: ride_longitude! };
  if (!isOnEarth(point)) return null;
  return { ...point, city, region, country: null, label: placeLabel(city, region) };
}

/** The reason why the place or radius for rides nearby can't be saved, or none. */
export function validateNearbyPreferences(row: SocialPreferences): string | null {
  const hasPlace = row.ride_latitude != null || row.ride_longitude != null;
  if (hasPlace && !ridePreferencePlace(row)) return 'Выберите место для выездов рядом на карте.';
  if (!isRideRadiusKm(row.ride_radius_km ?? DEFAULT_RIDE_RADIUS_KM)) {
    return 'Введите радиус от 1 до 20 000 км.';
  }
  return null;
}

/** Fills in what an older server doesn't have, and keeps what this app doesn't know. */
function parsePreferences(row: unknown): SocialPreferences {
  if (!isRecord(row) || typeof row.profile_id !== 'string' || !Array.isArray(row.disciplines)) {
    throw new Error('invalid_preferences');
  }
  return { ...newSocialPreferences(row.profile_id), ...row };
}

export function getPreferences(profileId: string): Promise<SocialPreferences | null> {
  const row = supabase
    .from('social_preferences')
    .select('*')
    .eq('profile_id', profileId)
    .maybeSingle();
  return asAccount(row, (found) => (found === null ? null : parsePreferences(found)), {
    owner: profileId,
  });
}

/** Writes of one profile follow each other. */
const inTurn = takeTurnsByKey();

function cleanNames(names: string[]): string[] {
  return [...new Set(names.map((name) => name.trim()).filter(Boolean))];
}

function guard(stillCurrent: () => boolean): () => void {
  return () => {
    if (!stillCurrent()) throw new Error('Аккаунт изменился');
  };
}

/** Saves the whole row, unless the account changes on the way, and answers it as stored. */
export function savePreferences(
  preferences: SocialPreferences,
  stillCurrent: () => boolean = () => true,
): Promise<SocialPreferences> {
  const assertCurrent = guard(stillCurrent);
  return inTurn(preferences.profile_id, async () => {
    const refusal = validateNearbyPreferences(preferences);
    if (refusal) throw new Error(refusal);
    const row: SocialPreferences = {
      ...preferences,
      city: preferences.city.trim(),
      region: preferences.region.trim(),
      ride_regions: cleanNames(preferences.ride_regions),
      race_regions: cleanNames(preferences.race_regions),
      updated_at: new Date(serverTime()).toISOString(),
    };
    if (!row.region || row.disciplines.length === 0) {
      throw new Error('Укажите регион и дисциплину');
    }
    assertCurrent();
    // The answer isn't needed: while the row can't be read, nothing is written over it.
    await getPreferences(row.profile_id);
    assertCurrent();
    const stored = supabase
      .from('social_preferences')
      .upsert(row, { onConflict: 'profile_id' })
      .select()
      .single();
    return asAccount(stored, parsePreferences, { owner: row.profile_id });
  });
}

interface ReachablePreferences {
  preferences: SocialPreferences;
  /** Whether pushes reach this phone; null when the rider wants none. */
  pushAvailable: boolean | null;
}

/** Saves the row and, if the rider wants to hear of anything, sets up pushes on this phone. */
export async function savePreferencesAndConfigurePush(
  wanted: SocialPreferences,
  configurePush: () => Promise<boolean>,
  stillCurrent: () => boolean = () => true,
): Promise<ReachablePreferences> {
  const assertCurrent = guard(stillCurrent);
  assertCurrent();
  const preferences = await savePreferences(wanted, stillCurrent);
  assertCurrent();
  const { discovery_push, event_push, discovery_enabled, nearby_ride_push } = wanted;
  const wantsPushes = discovery_push || event_push || (discovery_enabled && nearby_ride_push);
  // What is saved stays saved, also when the phone refuses.
  const pushAvailable = wantsPushes ? await configurePush().catch(() => false) : null;
  return { preferences, pushAvailable };
}

/**
 * Changes these columns only: another screen or phone may change the others at the same time. Who
 * has no row yet gets one. Answers the row as stored.
 */
export function changePreferences(
  profileId: string,
  columns: Partial<SocialPreferences>,
  stillCurrent: () => boolean = () => true,
): Promise<SocialPreferences> {
  const assertCurrent = guard(stillCurrent);
  return inTurn(profileId, async () => {
    const change = { ...columns, updated_at: new Date(serverTime()).toISOString() };
    const owner = { owner: profileId };
    assertCurrent();
    const stored = await getPreferences(profileId);
    assertCurrent();
    if (!stored) {
      const row = { ...newSocialPreferences(profileId), profile_region: '', ...change };
      const options = { onConflict: 'profile_id', ignoreDuplicates: true };
      const insert = supabase.from('social_preferences').upsert(row, options);
      await asAccount(insert, () => undefined, owner);
      assertCurrent();
    }
    const update = supabase
      .from('social_preferences')
      .update(change)
      .eq('profile_id', profileId)
      .select()
      .single();
    return asAccount(update, parsePreferences, owner);
  });
}
