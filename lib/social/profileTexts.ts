import { publicTextFieldError } from '@/lib/publicText/publicTextPolicy';

interface ProfileText {
  maxLength: number;
  tooLong: string;
}

/**
 * What riders say about themselves in their own words, by the columns of their profile. The form,
 * its draft and the save all go by this table. A text that a save isn't given stays as it is
 * stored, so an app that doesn't know a column can't empty it.
 */
export const PROFILE_TEXTS = {
  bio: { maxLength: 2000, tooLong: 'Сократите описание до 2000 символов.' },
  preferred_pace: { maxLength: 120, tooLong: 'Сократите описание темпа до 120 символов.' },
} satisfies Record<string, ProfileText>;

export type ProfileTextField = keyof typeof PROFILE_TEXTS;

export type ProfileTexts = { [Field in ProfileTextField]?: string | null };

export function profileTextFields(): ProfileTextField[] {
  return Object.keys(PROFILE_TEXTS) as ProfileTextField[];
}

export function isProfileTextTooLong(field: ProfileTextField, text: string): boolean {
  return text.length > PROFILE_TEXTS[field].maxLength;
}

/** What is wrong with a text, or null. */
export function profileTextError(field: ProfileTextField, text: string): string | null {
  return isProfileTextTooLong(field, text)
    ? PROFILE_TEXTS[field].tooLong
    : publicTextFieldError(text);
}
