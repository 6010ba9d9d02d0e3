import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { errorMessage } from '@/lib/backend/errorMessage';
import { randomUuid } from '@/lib/platform/crypto';
import { rideRPC } from '@/lib/account/rideRpc';

import {
  announceEventLinks,
  changeEventLink,
  getEventLink,
  parseEventLinkSnapshot,
  type EventLink,
  type EventLinkCommand,
  type EventLinkSnapshot,
} from './eventLinks';
import { listRideData } from './rideData';

const CONFLICT = 'Событие изменено на другом устройстве.';
const UNAVAILABLE = 'Событие больше недоступно. Выберите другое или уберите привязку.';
const WAITING = 'Ожидает синхронизации. Повторите при появлении сети.';

const runs = new Map<string, Promise<void>>();

/** Sends every changed link of the account. Callers during a run share it. */
export function syncEventLinks(ownerId: string): Promise<void> {
  const running = runs.get(ownerId);
  if (running) return running;
  const run = sendLinks(ownerId).finally(() => {
    runs.delete(ownerId);
    announceEventLinks();
  });
  runs.set(ownerId, run);
  return run;
}

async function sendLinks(ownerId: string): Promise<void> {
  if (getSocialAuthIdentity() !== ownerId) return;
  const account = captureAccount(ownerId);
  for (const { sessionId } of await listRideData<EventLink>(ownerId, 'event')) {
    // The second pass sends what the rider changed while the first one was under way.
    for (let pass = 0; pass < 2; pass += 1) {
      if (!account.isCurrent()) return;
      if (!(await sendLink(account, sessionId))) break;
    }
  }
}

/** Sends one link, if it has to be sent. True when it is to be looked at once more. */
async function sendLink(account: AccountGuard, sessionId: string): Promise<boolean> {
  const command = await prepareCommand(account, sessionId);
  if (!command) return false;

  /** The answer concerns this command only; the rider may have settled the link otherwise. */
  const settle = (change: (link: EventLink, untouched: boolean) => EventLink) =>
    changeEventLink(account.accountId, sessionId, (link) =>
      link?.command?.id === command.id
        ? change(link, link.localRevision === command.localRevision)
        : link,
    );

  let answer: Answer;
  try {
    answer = parseAnswer(
      await rideRPC('session_event_link_set', {
        p_session_id: sessionId,
        p_target: command.target,
        p_expected_revision: command.revision,
        p_command_id: command.id,
      }),
    );
  } catch (error) {
    if (!account.isCurrent()) return false;
    const message = errorMessage(error);
    if (message.includes('recording_target_deleted')) {
      await settle((link, untouched) =>
        untouched ? unlinked(link) : { ...link, command: undefined },
      );
      return true;
    }
    await settle((link) => ({ ...link, ...refusal(message, link.command) }));
    return false;
  }

  if (!account.isCurrent()) return false;
  const { conflict, snapshot } = answer;
  if (conflict) {
    await settle((link) => ({ ...link, conflict, command: undefined, error: CONFLICT }));
    return false;
  }
  await settle((link, untouched) => ({
    ...link,
    target: untouched ? snapshot.target : link.target,
    revision: snapshot.revision,
    initialized: true,
    dirty: !untouched,
    unavailable: untouched ? snapshot.unavailable : false,
    error: undefined,
    command: undefined,
  }));
  return true;
}

type Answer =
  | { conflict: EventLinkSnapshot; snapshot?: undefined }
  | { conflict?: undefined; snapshot: EventLinkSnapshot };

function parseAnswer(value: unknown): Answer {
  const { conflict, current } = (value ?? {}) as { conflict?: unknown; current?: unknown };
  return conflict === true
    ? { conflict: parseEventLinkSnapshot(current) }
    : { snapshot: parseEventLinkSnapshot(value) };
}

/** Gives a changed link its command. One that was sent before keeps it, and with it its id. */
async function prepareCommand(
  account: AccountGuard,
  sessionId: string,
): Promise<EventLinkCommand | null> {
  // Nearly all links have been sent, and a change is a write for each of them.
  if (!(await getEventLink(account.accountId, sessionId))?.dirty) return null;
  const link = await changeEventLink(account.accountId, sessionId, (current) => {
    if (!account.isCurrent() || !current?.dirty || current.conflict || current.command) {
      return current;
    }
    const { target, revision, localRevision } = current;
    return { ...current, command: { id: randomUuid(), target, revision, localRevision } };
  });
  if (!account.isCurrent() || !link?.dirty || link.conflict) return null;
  return link.command ?? null;
}

/** The event is gone: the ride lets go of it, which the server is told in the next pass. */
function unlinked(link: EventLink): EventLink {
  return {
    ...link,
    target: null,
    unavailable: true,
    dirty: true,
    initialized: true,
    localRevision: link.localRevision + 1,
    command: undefined,
    error: undefined,
  };
}

function refusal(
  message: string,
  command: EventLinkCommand | undefined,
): Pick<EventLink, 'command' | 'error'> {
  const unavailable = message.includes('recording_target_unavailable');
  const refused = unavailable || message.includes('invalid_recording_context');
  const early =
    message.includes('session_not_uploaded') || message.includes('session_not_finished');
  return {
    command: refused ? undefined : command,
    error: early ? undefined : unavailable ? UNAVAILABLE : WAITING,
  };
}
