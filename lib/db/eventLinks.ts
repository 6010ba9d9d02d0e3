import { create } from 'zustand';

import { ACCOUNT_CHANGED, captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { isRecord } from '@/lib/backend/record';
import { rideRPC } from '@/lib/account/rideRpc';

import { parseEventTarget, type EventTarget } from './eventTarget';
import { listRideData, mutateRideData, readRideData } from './rideData';

/** The server's state of one ride's link. */
export interface EventLinkSnapshot {
  sessionId: string;
  revision: number;
  initialized: boolean;
  target: EventTarget | null;
  unavailable?: boolean;
}

/** A change on its way to the server. It is sent again under the same id until it is answered. */
export interface EventLinkCommand {
  id: string;
  target: EventTarget | null;
  revision: number;
  localRevision: number;
}

/** The event or race of a ride, as this device knows it. */
export interface EventLink {
  target: EventTarget | null;
  /** The server's revision on which the local state rests. */
  revision: number;
  /** Grows with every change made on this device. */
  localRevision: number;
  /** The link has been set, here or on the server; null is then the rider's own choice. */
  initialized: boolean;
  /** A change of this device waits for the server. */
  dirty: boolean;
  /** What the ride's page says under the link. */
  error?: string;
  /** The server's state, when it refused a change because another device was faster. */
  conflict?: EventLinkSnapshot;
  /** The event or race is no longer there. */
  unavailable?: boolean;
  command?: EventLinkCommand;
}

/** Grows after every change of a link; screens then read the links again. */
export const useEventLinks = create<{ version: number }>()(() => ({ version: 0 }));

export function announceEventLinks(): void {
  useEventLinks.setState(({ version }) => ({ version: version + 1 }));
}

const KIND = 'event';
const READ_PAGE = 500;

export function getEventLink(ownerId: string, sessionId: string): Promise<EventLink | null> {
  return readRideData<EventLink>(ownerId, sessionId, KIND);
}

/** The links of all rides of the account, by the rides' ids. */
export async function listEventLinks(ownerId: string): Promise<ReadonlyMap<string, EventLink>> {
  const links = await listRideData<EventLink>(ownerId, KIND);
  return new Map(links.map(({ sessionId, value }) => [sessionId, value]));
}

export function changeEventLink(
  ownerId: string,
  sessionId: string,
  update: (link: EventLink | null) => EventLink | null,
  guard?: () => void,
): Promise<EventLink | null> {
  return mutateRideData(ownerId, sessionId, KIND, update, guard);
}

function assertCurrentAccount(ownerId: string): void {
  if (getSocialAuthIdentity() !== ownerId) throw new Error(ACCOUNT_CHANGED);
}

/** Links the ride, or unlinks it with a null target. Works offline; `syncEventLinks` sends it. */
export async function setEventLink(
  ownerId: string,
  sessionId: string,
  target: EventTarget | null,
  options: { onlyIfUninitialized?: boolean; guard?: () => void } = {},
): Promise<void> {
  assertCurrentAccount(ownerId);
  await changeEventLink(
    ownerId,
    sessionId,
    (link) => {
      if (options.onlyIfUninitialized && link?.initialized) return link;
      return {
        ...link,
        target,
        revision: link?.revision ?? 0,
        localRevision: (link?.localRevision ?? 0) + 1,
        initialized: true,
        dirty: true,
        unavailable: false,
        error: undefined,
        conflict: undefined,
      };
    },
    options.guard,
  );
  announceEventLinks();
}

/** Ends a conflict with another device, with this device's choice or with the other one. */
export async function resolveEventConflict(
  ownerId: string,
  sessionId: string,
  keepLocal: boolean,
): Promise<void> {
  assertCurrentAccount(ownerId);
  await changeEventLink(ownerId, sessionId, (link) => {
    if (!link?.conflict) return link;
    const { conflict } = link;
    return {
      target: keepLocal ? link.target : conflict.target,
      revision: conflict.revision,
      localRevision: link.localRevision + 1,
      initialized: true,
      dirty: keepLocal,
      unavailable: keepLocal ? false : conflict.unavailable,
    };
  });
  announceEventLinks();
}

export function parseEventLinkSnapshot(value: unknown): EventLinkSnapshot {
  const snapshot = isRecord(value) ? value : {};
  const { sessionId, revision, initialized } = snapshot;
  if (
    typeof sessionId !== 'string' ||
    !Number.isSafeInteger(revision) ||
    (revision as number) < 0 ||
    typeof initialized !== 'boolean'
  ) {
    throw new Error('Некорректная привязка');
  }
  return { ...snapshot, target: parseEventTarget(snapshot.target) } as EventLinkSnapshot;
}

/** Takes the server's links of these rides, but never over a change that still has to be sent. */
export async function refreshEventLinks(
  ownerId: string,
  sessionIds: readonly string[],
): Promise<void> {
  if (getSocialAuthIdentity() !== ownerId) return;
  const account = captureAccount(ownerId);
  const asked = new Set(sessionIds);
  const known = await listEventLinks(ownerId);
  if (!account.isCurrent()) return;
  for (let start = 0; start < sessionIds.length; start += READ_PAGE) {
    const answer = await rideRPC('session_event_links_read', {
      p_session_ids: sessionIds.slice(start, start + READ_PAGE),
    });
    if (!Array.isArray(answer)) throw new Error('Некорректный список привязок');
    if (!account.isCurrent()) return;
    for (const value of answer as unknown[]) {
      // One by one, so that a broken link doesn't cost those before it.
      const snapshot = parseEventLinkSnapshot(value);
      const link = known.get(snapshot.sessionId) ?? null;
      // Nearly all links are as they were, and a write for each ride would hold up long lists.
      const isNews = JSON.stringify(withSnapshot(link, snapshot)) !== JSON.stringify(link);
      if (!isNews || !asked.has(snapshot.sessionId)) continue;
      await changeEventLink(ownerId, snapshot.sessionId, (now) => withSnapshot(now, snapshot));
    }
  }
  announceEventLinks();
}

function withSnapshot(link: EventLink | null, snapshot: EventLinkSnapshot): EventLink {
  if (link && (link.dirty || link.command || link.revision > snapshot.revision)) return link;
  return {
    target: snapshot.target,
    revision: snapshot.revision,
    localRevision: link?.localRevision ?? 0,
    initialized: snapshot.initialized,
    dirty: false,
    unavailable: snapshot.unavailable,
  };
}
