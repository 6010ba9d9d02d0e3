import { ACCOUNT_CHANGED, captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { hasCode } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { inviteClubPeople } from '@/lib/clubs/clubApi';
import { randomUuid } from '@/lib/platform/crypto';
import { serverTime } from '@/lib/time/serverTime';

import type { EventInput, SocialEvent } from './event';
import { validateEventInput } from './eventInput';
import { getEvent } from './eventReads';
import { invalidateEventData } from './eventRevision';

/* Changes of events on the server. They belong to the account that begins them. */

/** Whoever changes events reads them, too; the lists of events do without all this. */
export * from './eventReads';

function parseEvent(value: unknown): SocialEvent {
  if (!isRecord(value) || typeof value.id !== 'string') {
    throw new Error('Сервер не подтвердил изменение. Обновите карточку.');
  }
  return value as unknown as SocialEvent;
}

const CHANGED_IN_FORM = 'Аккаунт изменился. Откройте форму заново.';

/** For whom an event is changed. */
function captureEventAuthorization(): AccountGuard {
  if (!getSocialAuthIdentity()) throw new Error('Подтвердите аккаунт перед изменением события.');
  return captureAccount(undefined, CHANGED_IN_FORM);
}

async function changeEvent(
  name: string,
  args: Record<string, unknown>,
  { accountId } = captureEventAuthorization(),
): Promise<SocialEvent> {
  const options = { owner: accountId, refusal: CHANGED_IN_FORM };
  const event = await callBackend(name, args, parseEvent, options);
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
  validateEventInput(input, serverTime(), { editing: expectedRevision !== null });
  const args = { p_id: id, p_input: input, p_expected_revision: expectedRevision };
  const people = input.club_people ?? [];
  return people.some((person) => person.club_id)
    ? changeEvent('club_save_event', {
        ...args,
        p_people: people.map((person) => ({ id: person.id, club_id: person.club_id })),
      })
    : changeEvent('social_save_event_v2', args);
}

/** Nobody who goes there has to hear of a change. */
function isSameMeeting(event: SocialEvent, input: EventInput): boolean {
  return (
    Date.parse(event.starts_at) === Date.parse(input.starts_at) &&
    event.public_lat === input.public_lat &&
    event.public_lng === input.public_lng
  );
}

/**
 * Publishes a new event. `earlier` has gone out under the same id without an answer: if it did arrive,
 * it takes over what has been corrected since, so that nobody is called out twice. Another time or
 * place may also be that of the next outing, unless it was `justSent`.
 */
export async function publishEvent(
  id: string,
  input: EventInput,
  earlier: EventInput | null,
  justSent = false,
): Promise<SocialEvent> {
  try {
    return await saveEvent(id, input);
  } catch (error) {
    if (!earlier || !hasCode(error, 'revision_conflict')) throw error;
    const arrived = await getEvent(id);
    const isOurs =
      arrived?.author_id === getSocialAuthIdentity() && arrived?.status === 'published';
    if (!isOurs || !(justSent || isSameMeeting(arrived, input))) throw error;
    const saved = await saveEvent(id, input, arrived.revision);
    const added = (input.club_people ?? []).filter((rider) => !earlier.invitees.includes(rider.id));
    if (added.length === 0) return saved;
    return { ...saved, left_out: await inviteClubPeople(randomUuid(), id, added) };
  }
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
  validateEventInput(input, serverTime(), { editing: true });
  const account = captureEventAuthorization();
  if (account.accountId !== event.author_id || !isRestorable(event)) {
    throw new Error('Восстановить отменённый выезд может только автор.');
  }
  const args = {
    p_id: event.id,
    p_input: input,
    p_expected_revision: event.revision,
    p_expected_owner: account.accountId,
  };
  return changeEvent('social_restore_event', args, account);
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
