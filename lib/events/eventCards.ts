import { createScopedQueryCache } from '@/lib/backend/queries';
import type { PatientQuery } from '@/lib/notifications/queryDeadline';

import type { SocialEvent } from './event';
import { eventCacheKey } from './eventRevision';
import { getEvent, getEventAuthor, type ProfileSummary } from './eventReads';

/*
 * Single events as the app has seen them, so that one opens at once from a list.
 */

/** Screens ask every 30 s: what the last answer left must have gone by then. */
const cards = createScopedQueryCache<SocialEvent | null>(25_000);
const authors = createScopedQueryCache<ProfileSummary | null>(60_000);

export function loadEventCard(eventId: string, force = false): PatientQuery<SocialEvent | null> {
  return cards(eventCacheKey(eventId), (signal) => getEvent(eventId, signal), force);
}

/** What was known lately, without loading: null when there was no such event. */
export function readEventCard(eventId: string): SocialEvent | null | undefined {
  return cards.read(eventCacheKey(eventId));
}

/** `askedAt` says how old they are: a list may come from memory after a card has changed. */
export function seedEventCards(events: readonly SocialEvent[], askedAt?: number): void {
  for (const event of events) cards.seed(eventCacheKey(event.id), event, askedAt);
}

/** For what may bring news of an event. */
export function expireEventCard(eventId: string): void {
  cards.expire(eventCacheKey(eventId));
}

export function loadEventAuthor(authorId: string): PatientQuery<ProfileSummary | null> {
  return authors(eventCacheKey(authorId), (signal) => getEventAuthor(authorId, signal));
}
