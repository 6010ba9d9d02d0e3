import { captureAccount } from '@/lib/account/accountGuard';
import { asAccount } from '@/lib/account/asAccount';
import { hasCode } from '@/lib/backend/failureText';
import { supabase } from '@/lib/backend/client';

import { invalidateEventData } from './eventRevision';

/** Ids of the events that a rider has saved, and of those the rider goes to. */
export interface MyEventIds {
  saved: string[];
  going: string[];
}

const PAGE = 500;

export async function getMyEventIds(accountId: string, signal?: AbortSignal): Promise<MyEventIds> {
  const options = { owner: accountId, signal, refusal: 'Аккаунт изменился.' };
  const account = captureAccount(accountId, options.refusal);

  async function readIds(table: 'event_bookmarks' | 'social_participations'): Promise<string[]> {
    const ids: string[] = [];
    for (;;) {
      account.assertCurrent();
      const all = supabase.from(table).select('event_id').eq('profile_id', accountId);
      const wanted = table === 'social_participations' ? all.eq('status', 'going') : all;
      const page = await asAccount(
        wanted.order('event_id').range(ids.length, ids.length + PAGE - 1),
        (rows) => (rows ?? []) as { event_id: string }[],
        options,
      );
      ids.push(...page.map((row) => row.event_id));
      if (page.length < PAGE) return ids;
    }
  }
  const saved = await readIds('event_bookmarks');
  return { saved, going: await readIds('social_participations') };
}

const ALREADY_THERE = '23505';

export async function setEventBookmark(eventId: string, saved: boolean): Promise<void> {
  const refusal = 'Войдите, чтобы сохранить выезд.';
  const { accountId } = captureAccount(undefined, refusal);
  const row = { profile_id: accountId, event_id: eventId };
  const bookmarks = supabase.from('event_bookmarks');
  const request = saved ? bookmarks.insert(row) : bookmarks.delete().match(row);
  await asAccount(request, () => undefined, { refusal }).catch((error: unknown) => {
    if (!saved || !hasCode(error, ALREADY_THERE)) throw error;
  });
  invalidateEventData();
}
