import { supabase } from '@/lib/backend/client';
import { isUuid } from '@/lib/backend/uuid';

import type { EventMeeting, SocialEvent } from './event';

/*
 * Events as the server has them. Anybody may read those for everyone, also before signing in.
 */

/** A rider as lists show one. */
export interface ProfileSummary {
  id: string;
  name: string;
  avatar_url: string | null;
}

type ReadRequest = PromiseLike<{ data: unknown; error: unknown }>;

/** With the rights of whoever is signed in, or of nobody. */
async function read<Result>(request: ReadRequest, signal?: AbortSignal): Promise<Result> {
  // Each request can be aborted; only its type forgets so when a single row is asked for.
  if (signal) (request as unknown as { abortSignal(by: AbortSignal): void }).abortSignal(signal);
  const { data, error } = await request;
  if (error) throw error;
  return data as Result;
}

const PAGE = 500;

/** All events that the rider may see, the earliest first. */
export async function listEvents(signal?: AbortSignal): Promise<SocialEvent[]> {
  const events: SocialEvent[] = [];
  for (;;) {
    if (signal?.aborted) throw new Error('Загрузка отменена.');
    const page = await read<SocialEvent[] | null>(
      supabase
        .from('social_events')
        .select('*')
        .order('starts_at')
        .order('id')
        .range(events.length, events.length + PAGE - 1),
      signal,
    );
    events.push(...(page ?? []));
    if ((page?.length ?? 0) < PAGE) return events;
  }
}

/** Null when it doesn't exist or isn't meant for the rider. */
export async function getEvent(eventId: string, signal?: AbortSignal): Promise<SocialEvent | null> {
  // A damaged link leads to nothing; the server would only complain about its form.
  if (!isUuid(eventId)) return null;
  return read(supabase.from('social_events').select('*').eq('id', eventId).maybeSingle(), signal);
}

export function getEventAuthor(
  authorId: string,
  signal?: AbortSignal,
): Promise<ProfileSummary | null> {
  return read(supabase.rpc('social_event_author', { p_id: authorId }), signal);
}

/** How many riders go; nobody as long as the rider can't see the event. */
export async function getEventCount(eventId: string): Promise<number> {
  const count = await read<number | null>(
    supabase.rpc('social_event_count', { p_event_id: eventId }),
  );
  return count ?? 0;
}

/** Null for whoever is neither the author nor in the company. */
export function getMeeting(eventId: string, signal?: AbortSignal): Promise<EventMeeting | null> {
  return read(
    supabase.from('social_event_meetings').select('*').eq('event_id', eventId).maybeSingle(),
    signal,
  );
}
