import { PROFILE_TEXTS } from '@/lib/social/profileTexts';

import type { TestBackend } from './backend';

/**
 * Gives profiles a text that this version of the app doesn't know. For right after the start: once
 * it was asked for a table, the backend takes its columns as given.
 */
export async function addHomeTrack({ db }: TestBackend): Promise<void> {
  await db.exec(`
    alter table public.profiles add column home_track text not null default '';
    grant update (home_track) on public.profiles to authenticated;
    insert into private.profile_fields values ('home_track', true, true);
  `);
}

/** Makes the app the next version, which knows it. */
export function learnHomeTrack(): void {
  Object.assign(PROFILE_TEXTS, { home_track: { maxLength: 10, tooLong: 'Сократите трассу.' } });
}
