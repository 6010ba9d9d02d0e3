/*
 * Turns a stored profile into one that can be edited, and finds what keeps it from being saved.
 * Validation runs one check per field and keeps just the messages, so an empty object means that
 * the form may be saved. City and region are judged together under `location`. The name, the start
 * number, the texts and the single links are judged by imported helpers.
 */
import { riderNameError, startNumberError } from '@/lib/account/riderIdentity';
import {
  profileTextError,
  profileTextFields,
  type ProfileTextField,
} from '@/lib/social/profileTexts';
import type { RiderProfile } from '@/lib/social/riderApi';
import { MAX_SOCIAL_LINKS, safeSocialUrl } from '@/lib/social/safeSocialUrl';

/** The rider's own profile while it is edited: what isn't said yet is an empty text. */
export interface RiderForm extends RiderProfile {
  start_number: string | null;
  region: string;
  bio: string;
  preferred_pace: string;
}

export type RiderFormField =
  | 'name'
  | 'start_number'
  | 'location'
  | 'experience'
  | 'disciplines'
  | 'social_links'
  | ProfileTextField;

export type RiderFormErrors = Partial<Record<RiderFormField, string>>;

/**
 * Only null and undefined are replaced. The copy is shallow: arrays such as `disciplines` are
 * still those of the given profile, so replace them rather than change them in place.
 */
export function toRiderForm(profile: RiderProfile): RiderForm {
  return {
    ...profile,
    start_number: profile.start_number ?? null,
    region: profile.region ?? '',
    bio: profile.bio ?? '',
    preferred_pace: profile.preferred_pace ?? '',
  };
}

/**
 * The count comes first, so with too many links none is examined. Otherwise the first refused link
 * alone is named, counted from one: index 2 is shown as 3.
 */
function linksError(links: string[]): string | null {
  if (links.length > MAX_SOCIAL_LINKS) return 'Можно добавить не больше пяти ссылок.';
  const refused = links.findIndex((link) => !safeSocialUrl(link));
  return refused < 0
    ? null
    : `Проверьте ссылку ${refused + 1}: нужна полная ссылка с https://, без пробелов.`;
}

/** A text that the form wasn't given can't be wrong. */
function textErrors(form: RiderProfile): [ProfileTextField, string | null][] {
  return profileTextFields().map((field) => [field, profileTextError(field, form[field] ?? '')]);
}

/** What keeps the form from being saved, each under its field. */
export function validateRiderForm(form: RiderProfile): RiderFormErrors {
  // A city without a region fails as well, and spaces alone count as missing.
  const hasPlace = !!form.city?.trim() && !!form.region?.trim();
  const checks: Partial<Record<RiderFormField, string | null | false>> = {
    name: riderNameError(form.name),
    start_number: startNumberError(form.start_number),
    location: !hasPlace && 'Выберите свой город на карте — регион определится автоматически.',
    experience: !form.experience && 'Выберите свой опыт катания.',
    disciplines: form.disciplines.length === 0 && 'Выберите хотя бы одну дисциплину.',
    social_links: linksError(form.social_links),
    ...Object.fromEntries(textErrors(form)),
  };
  // A passed check left null or false, which is dropped here together with its key.
  return Object.fromEntries(Object.entries(checks).filter(([, error]) => error));
}
