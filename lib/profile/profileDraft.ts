import { isRecord } from '@/lib/backend/record';
import { keyValue } from '@/lib/platform/keyValue';
import { takeTurnsByKey } from '@/lib/platform/turns';
import { profileTextFields, type ProfileTextField } from '@/lib/social/profileTexts';
import type { RiderProfile } from '@/lib/social/riderApi';

import { toRiderForm, type RiderForm } from './riderForm';
import { DISCIPLINES, EXPERIENCE } from './riderLabels';
import { SOCIAL_NETWORKS, type SocialLink } from './socialLinks';

/*
 * What a rider has typed and the server hasn't confirmed, kept on the device for each account.
 * The deletion of an account finds the draft by the account id in its key.
 */

const FIELDS = ['name', 'start_number', 'city', 'region', 'experience', 'disciplines'] as const;

export type DraftFields = Pick<RiderForm, (typeof FIELDS)[number] | ProfileTextField>;

/** All that the editor writes, with the links as addresses. */
export type WrittenProfile = DraftFields & Pick<RiderForm, 'social_links'>;

export interface ProfileDraft {
  /** Names the state of the form: a save removes the draft of what it saved, and no newer one. */
  token: string;
  fields: DraftFields;
  links: SocialLink[];
  /** What the rider's changes began with. Earlier versions of the app didn't keep it. */
  base?: WrittenProfile;
}

/** A clear must see every write that was called before it. */
const inTurn = takeTurnsByKey();

const keyOf = (owner: string) => `profile-editor-v1:${owner}`;

export function draftFields(form: RiderForm): DraftFields {
  const names = [...FIELDS, ...profileTextFields()];
  return Object.fromEntries(names.map((field) => [field, form[field]])) as DraftFields;
}

export function profileDraft(token: string, form: RiderProfile, links: SocialLink[]): ProfileDraft {
  return { token, fields: draftFields(toRiderForm(form)), links };
}

const isText = (value: unknown): value is string => typeof value === 'string';
const isTextOrNull = (value: unknown) => value === null || isText(value);

function isLink(value: unknown): boolean {
  return (
    isRecord(value) &&
    isText(value.id) &&
    isText(value.value) &&
    SOCIAL_NETWORKS.some(({ id }) => id === value.network)
  );
}

function isDraft(value: unknown): value is ProfileDraft {
  if (!isRecord(value) || !isText(value.token) || !isRecord(value.fields)) return false;
  const { fields, links } = value;
  const { name, start_number, city, region, bio, preferred_pace, experience, disciplines } = fields;
  return (
    [name, region, bio, preferred_pace].every(isText) &&
    // An earlier version of the app knew fewer of them.
    profileTextFields().every((field) => isTextOrNull(fields[field] ?? null)) &&
    isTextOrNull(start_number ?? null) &&
    isTextOrNull(city) &&
    (experience === null || (isText(experience) && Object.hasOwn(EXPERIENCE, experience))) &&
    Array.isArray(disciplines) &&
    disciplines.every((code) => isText(code) && Object.hasOwn(DISCIPLINES, code)) &&
    Array.isArray(links) &&
    links.every(isLink)
  );
}

async function read(owner: string): Promise<ProfileDraft | null> {
  const stored = await keyValue.getItem(keyOf(owner));
  if (!stored) return null;
  const draft: unknown = JSON.parse(stored);
  if (!isDraft(draft)) throw new Error('Повреждён черновик профиля');
  return draft;
}

export function readProfileDraft(owner: string): Promise<ProfileDraft | null> {
  return inTurn(owner, () => read(owner));
}

export function writeProfileDraft(owner: string, draft: ProfileDraft): Promise<void> {
  return inTurn(owner, () => keyValue.setItem(keyOf(owner), JSON.stringify(draft)));
}

/** Removes the draft unless it is a newer one than the token names. */
export function clearProfileDraft(owner: string, token: string): Promise<void> {
  return inTurn(owner, async () => {
    const draft = await read(owner);
    if (draft?.token === token) await keyValue.removeItem(keyOf(owner));
  });
}
