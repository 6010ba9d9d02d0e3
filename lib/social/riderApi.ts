import { supabase } from '@/lib/backend/client';
import { isTokenRefused } from '@/lib/backend/refusals';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { toMotorcycleForm, validateMotorcycle } from '@/lib/motorcycles/motorcycleForm';
import { assertPublicFields, publicTextServerError } from '@/lib/publicText/publicTextPolicy';
import {
  getPreferences,
  newSocialPreferences,
  savePreferences,
  type SocialPreferences,
} from '@/lib/social/preferences';
import {
  normalizeStartNumber,
  riderIdentityServerError,
  riderNameError,
} from '@/lib/account/riderIdentity';

import { safeSocialUrl } from './safeSocialUrl';

/*
 * Reads of public rider profiles and writes of the rider's own. Before each write the backend is
 * asked whose session it is: another account may have signed in since the editor was opened.
 */

export interface RiderProfile {
  id: string;
  name: string;
  avatar_url: string | null;
  city: string | null;
  region: string | null;
  /** Absent in a save: the stored number stays. */
  start_number?: string | null;
  disciplines: SocialPreferences['disciplines'];
  experience: SocialPreferences['experience'] | null;
  preferred_pace: string | null;
  bio: string | null;
  social_links: string[];
  motorcycles: Motorcycle[];
}

export interface RiderFilters {
  search: string;
  region: string;
  discipline: string;
  experience: string;
}

/** A page with fewer rows is the last. */
export const RIDER_PAGE_SIZE = 30;

const MAX_LINKS = 5;

/**
 * Nothing is written unless the backend names the account. Its silence ends the write with the same
 * message, but as the `cause`: see `isBackendSilent`.
 */
async function assertOwner(accountId: string): Promise<void> {
  const { data, error } = await supabase.auth
    .getUser()
    .catch((error: unknown) => ({ data: { user: null }, error }));
  if (data.user?.id === accountId) return;
  const cause = isTokenRefused(error) ? undefined : error;
  throw new Error('Аккаунт изменился. Откройте редактор заново', { cause });
}

/** Whether a write failed since nobody could be asked, and not because the account has changed. */
export function isBackendSilent(error: unknown): boolean {
  return error instanceof Error && Boolean(error.cause);
}

export async function getRider(id: string): Promise<RiderProfile | null> {
  const { data, error } = await supabase.rpc('rider_profile_v2', { p_id: id });
  if (error) throw error;
  return data as RiderProfile | null;
}

/** Rows of the directory, as the backend answers them. */
export async function listRiders(filters: RiderFilters, offset = 0): Promise<unknown[]> {
  const { data, error } = await supabase.rpc('rider_directory_v2', {
    p_search: filters.search.trim(),
    p_region: filters.region.trim(),
    p_discipline: filters.discipline,
    p_experience: filters.experience,
    p_offset: offset,
    p_limit: RIDER_PAGE_SIZE,
  });
  if (error) throw error;
  return (data as unknown[] | null) ?? [];
}

/** Reads the profile that is about to change: what can't be read isn't written over. */
async function confirmProfile(accountId: string): Promise<void> {
  await assertOwner(accountId);
  await getRider(accountId);
  await assertOwner(accountId);
}

async function updateProfileRow(accountId: string, fields: object): Promise<unknown> {
  const { error } = await supabase
    .from('profiles')
    .update(fields)
    .eq('id', accountId)
    .select('id')
    .single();
  return error;
}

function profileServerError(error: unknown): string | null {
  return publicTextServerError(error) ?? riderIdentityServerError(error);
}

function refuse(message: string): never {
  throw new Error(message);
}

/** The profile's columns, checked and in the form in which they are stored. */
function profileFields(rider: RiderProfile, preserveAvatar: boolean) {
  assertPublicFields('profiles', rider);
  const nameError = riderNameError(rider.name);
  if (nameError) refuse(nameError);
  const startNumber =
    rider.start_number === undefined
      ? {}
      : { start_number: normalizeStartNumber(rider.start_number) };

  const name = rider.name.trim();
  const city = rider.city?.trim() ?? '';
  const region = rider.region?.trim() ?? '';
  const bio = rider.bio ?? '';
  const pace = rider.preferred_pace ?? '';
  if (!name || !city || !region) refuse('Укажите имя, город и регион');
  const isTooLong =
    [name, city, region].some((text) => text.length > 100) ||
    bio.length > 2000 ||
    pace.length > 120;
  if (isTooLong) refuse('Сократите имя, город, регион или описание');

  const links = rider.social_links.map(safeSocialUrl);
  if (links.length > MAX_LINKS || links.includes(null)) {
    refuse('Добавьте до пяти корректных HTTPS ссылок');
  }
  return {
    region,
    row: {
      name,
      ...startNumber,
      city,
      bio: bio.trim(),
      social_links: links,
      ...(!preserveAvatar && { avatar_url: rider.avatar_url }),
      preferred_pace: pace.trim(),
    },
  };
}

/** Saves the rider's own profile and riding preferences. Fails with a message for the rider. */
export async function saveRider(
  rider: RiderProfile,
  { preserveAvatar = false }: { preserveAvatar?: boolean } = {},
): Promise<void> {
  const { region, row } = profileFields(rider, preserveAvatar);
  const { id, experience, disciplines } = rider;
  if (!experience || disciplines.length === 0) refuse('Выберите опыт и хотя бы одну дисциплину');

  await assertOwner(id);
  const stored = await getPreferences(id);
  await assertOwner(id);
  await savePreferences({
    ...(stored ?? { ...newSocialPreferences(id, row.city), region }),
    profile_region: region,
    experience,
    disciplines,
  });
  await confirmProfile(id);
  const error = await updateProfileRow(id, row);
  if (error) {
    refuse(
      profileServerError(error) ??
        'Настройки опыта сохранены, профиль пока не сохранён. Повторите попытку',
    );
  }
}

/** Saves the name and the start number only. */
export async function saveRiderIdentity(
  accountId: string,
  name: string,
  startNumberText: string | null,
): Promise<void> {
  const nameError = riderNameError(name);
  if (nameError) refuse(nameError);
  const startNumber = normalizeStartNumber(startNumberText);
  await confirmProfile(accountId);
  const error = await updateProfileRow(accountId, {
    name: name.trim(),
    start_number: startNumber,
  });
  if (error) {
    refuse(
      profileServerError(error) ??
        'Не удалось сохранить имя и номер. Проверьте подключение и повторите.',
    );
  }
}

export type MotorcycleInput = Pick<
  Motorcycle,
  'id' | 'brand' | 'model' | 'engine_kind' | 'engine_cc' | 'is_primary'
> & { photo_url?: string | null };

/** Creates the motorcycle under its id, or changes the one that has it. */
export async function saveMotorcycle(
  accountId: string,
  motorcycle: MotorcycleInput,
): Promise<void> {
  assertPublicFields('motorcycles', motorcycle);
  const { data, errors } = validateMotorcycle(toMotorcycleForm(motorcycle));
  if (!data) refuse(Object.values(errors)[0] ?? 'Проверьте данные мотоцикла');
  await assertOwner(accountId);
  const { id, is_primary, photo_url = null } = motorcycle;
  const { error } = await supabase.rpc('rider_save_motorcycle', {
    p_id: id,
    p_expected_owner: accountId,
    p_input: { ...data, is_primary, photo_url },
  });
  if (error) throw error;
}

/** Without an address the profile shows initials; the photo file stays. */
export async function saveRiderAvatar(accountId: string, avatarUrl: string | null): Promise<void> {
  await confirmProfile(accountId);
  const error = await updateProfileRow(accountId, { avatar_url: avatarUrl });
  if (error) throw error;
}
