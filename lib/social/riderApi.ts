import { ACCOUNT_CHANGED } from '@/lib/account/accountGuard';
import { asAccount, type RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import {
  normalizeStartNumber,
  riderIdentityServerError,
  riderNameError,
} from '@/lib/account/riderIdentity';
import { supabase } from '@/lib/backend/client';
import { RiderError } from '@/lib/backend/failureText';
import { isTokenRefused } from '@/lib/backend/refusals';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { toMotorcycleForm, validateMotorcycle } from '@/lib/motorcycles/motorcycleForm';
import { assertPublicFields, publicTextServerError } from '@/lib/publicText/publicTextPolicy';

import {
  changePreferences,
  getPreferences,
  newSocialPreferences,
  savePreferences,
  type SocialPreferences,
} from './preferences';
import {
  isProfileTextTooLong,
  profileTextFields,
  type ProfileTextField,
  type ProfileTexts,
} from './profileTexts';
import { MAX_SOCIAL_LINKS, safeSocialUrl } from './safeSocialUrl';

/*
 * Reads of public rider profiles and writes of the rider's own. Before each write the backend is
 * asked whose session it is: another account may have signed in since the editor was opened.
 */

export interface RiderProfile extends ProfileTexts {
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
  /** The region of the chosen town; `region` then holds the town's name. */
  cityRegion?: string;
}

/** A page with fewer rows is the last. */
export const RIDER_PAGE_SIZE = 30;

const MAX_NAME_LENGTH = 100;

/** The code of a write that ended since nobody could be asked whose session it is. */
export const OWNER_UNKNOWN = 'owner_unknown';
/** The code of a save that has stored the riding preferences only. */
const PROFILE_HALF_SAVED = 'profile_half_saved';
/** The code of a save that has stored nothing. */
export const PROFILE_NOT_SAVED = 'profile_not_saved';

/** Nothing is written unless the backend names the account. */
async function assertOwner(accountId: string): Promise<void> {
  const { data, error } = await supabase.auth
    .getUser()
    .catch((error: unknown) => ({ data: { user: null }, error }));
  if (data.user?.id === accountId) return;
  const code = error && !isTokenRefused(error) ? OWNER_UNKNOWN : ACCOUNT_CHANGED;
  throw new RiderError(code, 'Аккаунт изменился. Откройте редактор заново');
}

/** The row as the backend has it: columns that this app doesn't know are kept. */
export function getRider(id: string, options?: RequestOptions): Promise<RiderProfile | null> {
  return callBackend(
    'rider_profile_v2',
    { p_id: id },
    (row) => row as RiderProfile | null,
    options,
  );
}

/** Rows of the directory, as the backend answers them. */
export function listRiders(
  filters: RiderFilters,
  offset = 0,
  options?: RequestOptions,
): Promise<RiderProfile[]> {
  const args = {
    p_search: filters.search.trim(),
    p_region: filters.region.trim(),
    p_discipline: filters.discipline,
    p_experience: filters.experience,
    p_offset: offset,
    p_limit: RIDER_PAGE_SIZE,
  };
  return callBackend(
    'rider_directory_v2',
    args,
    (rows) => (rows as RiderProfile[] | null) ?? [],
    options,
  );
}

/** Reads the profile that is about to change: what can't be read isn't written over. */
async function confirmProfile(accountId: string): Promise<void> {
  await assertOwner(accountId);
  await getRider(accountId);
  await assertOwner(accountId);
}

function updateProfileRow(accountId: string, fields: object): Promise<void> {
  const update = supabase.from('profiles').update(fields).eq('id', accountId).select('id').single();
  return asAccount(update, () => undefined, { owner: accountId });
}

/** Answers a handler that fails with what the backend doesn't accept, else with `otherwise`. */
function refuseRow(otherwise: RiderError): (error: unknown) => never {
  return (error) => {
    const refusal = publicTextServerError(error) ?? riderIdentityServerError(error);
    throw refusal ? new RiderError(PROFILE_NOT_SAVED, refusal) : otherwise;
  };
}

function refuse(message: string): never {
  throw new RiderError(PROFILE_NOT_SAVED, message);
}

/** The texts that the save was given, and no others. */
function givenTexts(rider: RiderProfile): [field: ProfileTextField, text: string][] {
  return profileTextFields()
    .filter((field) => rider[field] !== undefined)
    .map((field) => [field, rider[field] ?? '']);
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
  const texts = givenTexts(rider);
  if (!name || !city || !region) refuse('Укажите имя, город и регион');
  const isTooLong =
    [name, city, region].some((text) => text.length > MAX_NAME_LENGTH) ||
    texts.some(([field, text]) => isProfileTextTooLong(field, text));
  if (isTooLong) refuse('Сократите имя, город, регион или описание');

  const links = rider.social_links.map(safeSocialUrl);
  if (links.length > MAX_SOCIAL_LINKS || links.includes(null)) {
    refuse('Добавьте до пяти корректных HTTPS ссылок');
  }
  return {
    region,
    row: {
      name,
      ...startNumber,
      city,
      ...Object.fromEntries(texts.map(([field, text]) => [field, text.trim()])),
      social_links: links,
      ...(!preserveAvatar && { avatar_url: rider.avatar_url }),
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
  const own = { profile_region: region, experience, disciplines };
  // The row also holds where the rider goes riding, which another screen may be changing.
  await (stored
    ? changePreferences(id, own)
    : savePreferences({ ...newSocialPreferences(id, row.city), region, ...own }));
  await confirmProfile(id);
  const halfSaved = 'Настройки опыта сохранены, профиль пока не сохранён. Повторите попытку';
  await updateProfileRow(id, row).catch(refuseRow(new RiderError(PROFILE_HALF_SAVED, halfSaved)));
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
  const notSaved = 'Не удалось сохранить имя и номер. Проверьте подключение и повторите.';
  const row = { name: name.trim(), start_number: startNumber };
  await updateProfileRow(accountId, row).catch(
    refuseRow(new RiderError(PROFILE_NOT_SAVED, notSaved)),
  );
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
  const input = { ...data, is_primary, photo_url };
  await callBackend(
    'rider_save_motorcycle',
    { p_id: id, p_expected_owner: accountId, p_input: input },
    () => undefined,
    { owner: accountId },
  );
}

/** Without an address the profile shows initials; the backend removes the photo later. */
export async function saveRiderAvatar(accountId: string, avatarUrl: string | null): Promise<void> {
  await confirmProfile(accountId);
  await updateProfileRow(accountId, { avatar_url: avatarUrl });
}
