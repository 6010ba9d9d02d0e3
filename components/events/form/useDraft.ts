import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { openDraftStore } from '@/lib/events/draftStore';
import type { EventMeeting, SocialEvent } from '@/lib/events/event';
import {
  initialDraft,
  refreshExpiredDraft,
  type EventDraft,
  type StoredDraft,
} from '@/lib/events/eventDraft';
import { randomUuid } from '@/lib/platform/crypto';
import { useNow } from '@/lib/time/useNow';

export interface Invitee {
  id: string;
  name: string;
}

export interface DraftOptions {
  accountId: string;
  /** The event to change; otherwise a new one. */
  event?: SocialEvent;
  meeting?: EventMeeting | null;
  /** The rider for whom the form was opened, … */
  initialInvitee?: Invitee;
  /** … or the club. */
  initialClub?: string;
}

const MOST_INVITEES = 100;

function withInvitee(draft: EventDraft, invitee?: Invitee): EventDraft {
  if (!invitee) return draft;
  const invitees = [...new Set([invitee.id, ...draft.invitees])].slice(0, MOST_INVITEES);
  return { ...draft, audience: 'invite', invitees };
}

/**
 * What the form edits. A new event stays on the device with each keystroke, together with the id under
 * which it will go out; changes of a published one live as long as the form.
 */
export function useDraft(options: DraftOptions) {
  const { accountId, event, meeting, initialInvitee: invitee, initialClub: clubId } = options;
  const [id, setId] = useState(() => event?.id ?? randomUuid());
  const [draft, setDraft] = useState(() => withInvitee(initialDraft(event, meeting), invitee));
  const [store] = useState(() =>
    event ? null : openDraftStore({ accountId, inviteeId: invitee?.id, clubId }),
  );
  const [isLoaded, setIsLoaded] = useState(!store);
  const today = useNow('day');
  const [lastDay, setLastDay] = useState(today);
  if (today !== lastDay) {
    setLastDay(today);
    if (!event) setDraft(refreshExpiredDraft);
  }
  /** What the device has: a draft that couldn't be read isn't replaced by an empty one. */
  const stored = useRef<StoredDraft>({ id, draft });

  const show = useEffectEvent((found: StoredDraft | null) => {
    if (found) {
      stored.current = { id: found.id, draft: withInvitee(found.draft, invitee) };
      setId(found.id);
      setDraft(stored.current.draft);
    }
    setIsLoaded(true);
  });
  useEffect(() => {
    let isOpen = true;
    void store
      ?.read()
      .catch(() => null)
      .then((found) => isOpen && show(found));
    return () => {
      isOpen = false;
    };
  }, [store]);
  useEffect(() => {
    const isStored = draft === stored.current.draft && id === stored.current.id;
    if (!isLoaded || isStored) return;
    stored.current = { id, draft };
    store?.save(stored.current).catch(() => undefined);
  }, [store, isLoaded, id, draft]);

  return {
    id,
    draft,
    setDraft,
    isLoaded,
    renewId: () => setId(randomUuid()),
    /** Fails when the device refuses. */
    keep: async () => store?.save({ id, draft }),
    forget: async () => store?.remove(),
  };
}
