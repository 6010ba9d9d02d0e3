import { isRecord } from '@/lib/backend/record';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

/** The signed-in rider's own row of `profiles`. */
export interface Profile {
  id: string;
  /** "Райдер" until the rider has chosen a name. */
  name: string | null;
  /** One to four digits; leading zeros belong to the number. */
  start_number: string | null;
  avatar_url: string | null;
  city: string | null;
  bio: string | null;
  preferred_pace: string | null;
  social_links: string[];
  level: string | null;
  xp: number;
  is_guide: boolean;
  is_visible: boolean;
  interests: string[];
  onboarding_completed: boolean;
  created_at: string;
  updated_at: string;
}

export const PROFILE_COLUMNS =
  'id, name, start_number, avatar_url, city, bio, preferred_pace, social_links, level, xp, ' +
  'is_guide, is_visible, interests, onboarding_completed, created_at, updated_at';

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);
const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

/** Null for anything that doesn't name its account. */
export function parseProfile(value: unknown): Profile | null {
  if (!isRecord(value) || typeof value.id !== 'string') return null;
  return {
    id: value.id,
    name: textOrNull(value.name),
    start_number: textOrNull(value.start_number),
    avatar_url: textOrNull(value.avatar_url),
    city: textOrNull(value.city),
    bio: textOrNull(value.bio),
    preferred_pace: textOrNull(value.preferred_pace),
    social_links: texts(value.social_links),
    level: textOrNull(value.level),
    xp: typeof value.xp === 'number' ? value.xp : 0,
    is_guide: value.is_guide === true,
    is_visible: value.is_visible === true,
    interests: texts(value.interests),
    onboarding_completed: value.onboarding_completed === true,
    created_at: textOrNull(value.created_at) ?? '',
    updated_at: textOrNull(value.updated_at) ?? '',
  };
}

export function parseMotorcycle(value: unknown): Motorcycle | null {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.profile_id !== 'string') {
    return null;
  }
  return {
    id: value.id,
    profile_id: value.profile_id,
    brand: textOrNull(value.brand) ?? '',
    model: textOrNull(value.model) ?? '',
    engine_kind: value.engine_kind === 'electric' ? 'electric' : 'combustion',
    engine_cc: typeof value.engine_cc === 'number' ? value.engine_cc : null,
    is_primary: value.is_primary === true,
    photo_url: textOrNull(value.photo_url),
    created_at: textOrNull(value.created_at) ?? '',
  };
}

export function parseMotorcycles(value: unknown): Motorcycle[] {
  return Array.isArray(value)
    ? value.map(parseMotorcycle).filter((item): item is Motorcycle => item !== null)
    : [];
}
