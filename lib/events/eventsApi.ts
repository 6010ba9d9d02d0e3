import { ACCOUNT_CHANGED, captureAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { isRecord } from '@/lib/backend/record';

import type { EventInput, EventMeeting, SocialEvent } from './event';
import { validateEventInput } from './eventInput';
import { invalidateEventData } from './eventRevision';

/*
 * Events on the server. Anybody may read those for everyone, also before signing in; changes belong to
 * the account that begins them.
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
export function getEvent(eventId: string, signal?: AbortSignal): Promise<SocialEvent | null> {
  return read(supabase.from('social_events').select('*').eq('id', eventId).maybeSingle(), signal);
}

export function getEventAuthor(
  authorId: string,
  signal?: AbortSignal,
): Promise<ProfileSummary | null> {
  return read(supabase.rpc('social_event_author', { p_id: authorId }), signal);
}

/** Null for whoever is neither the author nor in the company. */
export function getMeeting(eventId: string, signal?: AbortSignal): Promise<EventMeeting | null> {
  return read(
    supabase.from('social_event_meetings').select('*').eq('event_id', eventId).maybeSingle(),
    signal,
  );
}

function parseEvent(value: unknown): SocialEvent {
  if (!isRecord(value) || typeof value.id !== 'string') {
    throw new Error('Сервер не подтвердил изменение. Обновите карточку.');
  }
  return value as unknown as SocialEvent;
}

const CHANGED_IN_FORM = 'Аккаунт изменился. Откройте форму заново.';

async function changeEvent(name: string, args: Record<string, unknown>): Promise<SocialEvent> {
  if (!getSocialAuthIdentity()) throw new Error('Подтвердите аккаунт перед изменением события.');
  const event = await callBackend(name, args, parseEvent, { refusal: CHANGED_IN_FORM });
  invalidateEventData();
  return event;
}

/**
 * Publishes an event, or changes the one with the expected revision. Repeat a publication under the
 * same id: when it has arrived already, the server answers what it has.
 */
export async function saveEvent(
  id: string,
  input: EventInput,
  expectedRevision: number | null = null,
): Promise<SocialEvent> {
  validateEventInput(input, undefined, { editing: expectedRevision !== null });
  const args = { p_id: id, p_input: input, p_expected_revision: expectedRevision };
  const people = input.club_people ?? [];
  return people.some((person) => person.club_id)
    ? changeEvent('club_save_event', {
        ...args,
        p_people: people.map((person) => ({ id: person.id, club_id: person.club_id })),
      })
    : changeEvent('social_save_event_v2', args);
}

/** Answers the cancelled event, whose revision a deletion needs. */
export function cancelEvent(event: SocialEvent): Promise<SocialEvent> {
  return changeEvent('social_cancel_event', {
    p_event_id: event.id,
    p_expected_revision: event.revision,
  });
}

export function isRestorable(event: SocialEvent): boolean {
  return event.status === 'cancelled' && event.kind === 'ride' && event.management_kind !== 'guide';
}

/** A cancelled outing takes place after all, with the company that it had. */
export async function restoreEvent(event: SocialEvent, input: EventInput): Promise<SocialEvent> {
  validateEventInput(input, undefined, { editing: true });
  const owner = getSocialAuthIdentity();
  if (owner && (owner !== event.author_id || !isRestorable(event))) {
    throw new Error('Восстановить отменённый выезд может только автор.');
  }
  return changeEvent('social_restore_event', {
    p_id: event.id,
    p_input: input,
    p_expected_revision: event.revision,
    p_expected_owner: owner,
  });
}

export async function deleteCancelledEvent(event: SocialEvent): Promise<void> {
  const isOwn = getSocialAuthIdentity() === event.author_id;
  if (!isOwn || event.status !== 'cancelled' || event.management_kind === 'guide') {
    throw new Error('Удалить можно только свой отменённый выезд.');
  }
  const { accountId } = captureAccount(undefined, ACCOUNT_CHANGED);
  const isDeleted = await callBackend(
    'social_delete_cancelled_event',
    {
      p_event_id: event.id,
      p_expected_revision: event.revision,
      p_expected_owner: accountId,
    },
    (answer) => answer === true,
    { refusal: 'Аккаунт изменился. Откройте карточку заново.' },
  );
  if (!isDeleted) throw new Error('Сервер не подтвердил удаление. Обновите карточку.');
  invalidateEventData();
}
