import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { hasCode } from '@/lib/backend/failureText';
import { clubError } from '@/lib/clubs/clubErrors';
import { tellLeftOut } from '@/lib/clubs/tellLeftOut';
import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { withinTime } from '@/lib/platform/timeLimit';
import { isRecent } from '@/lib/time/isRecent';
import { serverTime } from '@/lib/time/serverTime';

import { openDraftStore } from './draftStore';
import type { EventInput, EventMeeting, SocialEvent } from './event';
import { seedEventCards } from './eventCards';
import {
  draftInput,
  draftPeople,
  initialDraft,
  moveStart,
  refreshExpiredDraft,
  rideDraft,
  type EventDraft,
  type StoredDraft,
} from './eventDraft';
import { eventFieldErrors, type EventFieldErrors } from './eventInput';
import {
  cancelEvent,
  deleteCancelledEvent,
  getEvent,
  isRestorable,
  publishEvent,
  restoreEvent,
  saveEvent,
} from './eventsApi';
import { eventDeletionError, socialError } from './socialError';

export interface Invitee {
  id: string;
  name: string;
}

export interface EditedEvent {
  /** The event to change; otherwise a new one. */
  event?: SocialEvent;
  meeting?: EventMeeting | null;
  /** The rider for whom the form was opened, … */
  initialInvitee?: Invitee;
  /** … or the club. */
  initialClub?: string;
}

/** What an author can do beside changing an event. */
export type EventAction = 'cancel' | 'delete';

interface EventEditorState extends StoredDraft {
  event?: SocialEvent;
  isLoaded: boolean;
  busy: boolean;
  /** What keeps the form from going out, beside what stands under its fields. */
  error: string;
  errors: EventFieldErrors;
  /** What has come of it, once the form has done its work. */
  end: 'saved' | 'deleted' | null;
}

const MOST_INVITEES = 100;
/** The form waits no longer to learn whether what it holds has arrived. */
const LOOK_MS = 3000;
/** Whoever writes on in the same form for so long corrects what it has sent. */
const CORRECTION_MS = 15 * 60_000;

function withInvitee(draft: EventDraft, invitee?: Invitee): EventDraft {
  if (!invitee) return draft;
  const invitees = [...new Set([invitee.id, ...draft.invitees])].slice(0, MOST_INVITEES);
  return { ...draft, audience: 'invite', invitees };
}

/** The field whose error goes away when a part of the draft changes. */
function errorKey(name: keyof EventDraft): keyof EventInput {
  if (name === 'date' || name === 'time') return 'starts_at';
  if (name === 'endDate' || name === 'endTime') return 'duration_minutes';
  return name;
}

/**
 * What the form edits. A new event stays on the device with each keystroke, together with the id under
 * which it will go out and what has gone out under it; changes of a published one live as long as
 * their form.
 */
export function createEventEditor(accountId: string, edited: EditedEvent) {
  const { event: published, meeting, initialInvitee: invitee, initialClub: clubId } = edited;
  const device = published ? null : openDraftStore({ accountId, inviteeId: invitee?.id, clubId });
  const store = createStore<EventEditorState>(() => ({
    id: published?.id ?? randomUuid(),
    draft: withInvitee(initialDraft(published, meeting), invitee),
    sent: null,
    event: published,
    isLoaded: !device,
    busy: false,
    error: '',
    errors: {},
    end: null,
  }));
  const { getState, setState } = store;
  let sentAt = -Infinity;

  async function load(): Promise<void> {
    const found = await device?.read().catch(() => null);
    const arrived = found?.isAsSent
      ? await withinTime(LOOK_MS, getEvent(found.id), () => null).catch(() => null)
      : null;
    if (arrived) {
      // Whoever opens the form now writes the next outing.
      await device?.remove().catch(() => undefined);
    } else if (found) {
      const { id, draft, sent } = found;
      setState({ id, draft: withInvitee(draft, invitee), sent });
    }
    setState({ isLoaded: true });
  }

  async function keep(): Promise<void> {
    const { id, draft, sent, end } = getState();
    if (!end) await device?.save({ id, draft, sent });
  }

  function write(changes: Partial<StoredDraft>): void {
    setState(changes);
    keep().catch(() => undefined);
  }

  /** `mended` are the fields whose errors go away. */
  function change(changes: Partial<EventDraft>, mended: readonly (keyof EventInput)[]): void {
    const { draft, errors } = getState();
    const rest = { ...errors };
    for (const key of mended) delete rest[key];
    setState({ errors: rest });
    write({ draft: { ...draft, ...changes } });
  }

  function fail(failure: unknown): void {
    const { event, draft } = getState();
    const isTaken = hasCode(failure, 'revision_conflict');
    // An earlier outing went out under this id, perhaps this very one: the rider decides whether
    // there shall be another.
    if (!event && isTaken) write({ id: randomUuid(), sent: null });
    const hasClub = draft.club_people?.some((person) => person.club_id);
    setState({ error: hasClub && !isTaken ? clubError(failure) : socialError(failure) });
  }

  return {
    store,
    isBusy: () => getState().busy,
    isDone: () => getState().end !== null && !getState().busy,
    start() {
      if (!getState().isLoaded) void load();
      return () => {};
    },

    /** One piece of work at a time, on whichever page it was asked for. */
    async run(work: () => Promise<void>): Promise<void> {
      if (getState().busy) return;
      setState({ busy: true, error: '' });
      await work().finally(() => setState({ busy: false }));
    },

    change,
    field<Name extends keyof EventDraft>(name: Name, value: EventDraft[Name]): void {
      const changes =
        name === 'date' ? moveStart(getState().draft, value as string) : { [name]: value };
      change(changes, [errorKey(name)]);
      setState({ error: '' });
    },
    /** The form has opened, or a new day has begun before the draft was sent. */
    refresh(): void {
      // Whoever comes back to it may have seen that the outing has arrived, and write the next one.
      sentAt = -Infinity;
      const { draft, event } = getState();
      const fresh = event ? draft : refreshExpiredDraft(draft);
      // The device keeps what the rider has written, which can be told from what was sent.
      if (fresh !== draft) setState({ draft: fresh });
    },
    clear(): void {
      setState({ error: '', errors: {} });
      write({ id: randomUuid(), draft: initialDraft(), sent: null });
    },

    showErrors: (errors: EventFieldErrors) => setState({ errors }),

    /** The input, unless something in it has to be mended first; null when a field wouldn't show it. */
    checkedInput(): { input?: EventInput; errors: EventFieldErrors } | null {
      const { event, draft } = getState();
      const { input, errors: wrongTimes } = draftInput(event ? draft : rideDraft(draft));
      if (!input) return { errors: wrongTimes };
      const errors = eventFieldErrors(input, serverTime(), { editing: !!event });
      if (!event && draft.audience === 'invite' && draft.invitees.length === 0) {
        setState({ error: 'Выберите хотя бы одного райдера для приглашения.' });
        return null;
      }
      if (!event && (draft.public_lat == null || draft.public_lng == null)) {
        errors.public_lat = 'Поставьте точку на карте, чтобы участники нашли место выезда.';
      }
      return Object.keys(errors).length > 0 ? { errors } : { input, errors };
    },

    async send(input: EventInput): Promise<void> {
      const isCurrent = whileAccount(accountId);
      const { id, event, draft, sent } = getState();
      const justSent = isRecent(sentAt, CORRECTION_MS);
      // A press that failed doesn't make the next outing a correction of the last one.
      if (!sent || justSent) sentAt = wallTime();
      try {
        if (!event) {
          // If the answer gets lost, the same draft under the same id is what makes it good.
          setState({ sent: sent ?? input });
          await keep();
          if (!isCurrent()) return;
        }
        const saved = !event
          ? await publishEvent(id, input, sent, justSent)
          : isRestorable(event)
            ? await restoreEvent(event, input)
            : await saveEvent(id, input, event.revision);
        if (!isCurrent()) return;
        // On a slow line its page would show what was there before.
        seedEventCards([saved]);
        setState({ id: saved.id, end: 'saved' });
        tellLeftOut(draftPeople(draft, invitee), saved.left_out);
        await device?.remove().catch(() => undefined);
      } catch (failure) {
        fail(failure);
      }
    },

    /** A deletion begins with calling the event off, and may end there. */
    async manage(action: EventAction): Promise<void> {
      const isCurrent = whileAccount(accountId);
      let { event } = getState();
      if (!event) return;
      try {
        if (event.status !== 'cancelled') {
          event = await cancelEvent(event);
          if (!isCurrent()) return;
          seedEventCards([event]);
          setState({ event });
        }
        if (action === 'delete') await deleteCancelledEvent(event);
        if (isCurrent()) setState({ end: action === 'delete' ? 'deleted' : 'saved' });
      } catch (failure) {
        if (!isCurrent()) return;
        const done = event.status === 'cancelled' ? 'Выезд отменён. ' : '';
        const error = done + eventDeletionError(failure);
        setState({ error: action === 'cancel' ? socialError(failure) : error });
      }
    },
  };
}

export type EventEditor = ReturnType<typeof createEventEditor>;
