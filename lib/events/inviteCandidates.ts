/*
 * Gathers what an invitation screen needs to know about an event: accepted friends, the rider's
 * own clubs, blocked people, and a reason for each person who is already invited or going. The
 * four sources load side by side, and if one fails the whole load fails.
 */
import { listOwnClubs, type ClubDirectoryRow } from '@/lib/clubs/clubApi';
import type { ClubPerson } from '@/lib/clubs/clubPeople';
import { listConnections } from '@/lib/social/connections';

import { getAttendanceMembers, MEMBERS_PAGE } from './attendance';
import { listEventInvitations } from './eventCompany';

/** Whom a rider can invite to an event, as far as friends and clubs go. */
export interface InviteCandidates {
  friends: ClubPerson[];
  clubs: ClubDirectoryRow[];
  blocked: ReadonlySet<string>;
  /** Why somebody can't be invited, by profile id. */
  taken: ReadonlyMap<string, string>;
}

const INVITED = {
  pending: 'Уже приглашён',
  accepted: 'Приглашение принято',
  declined: 'Отклонил приглашение',
  revoked: 'Приглашение отозвано',
} as const;

/** What stands at a rider who goes. */
export const GOES = 'Едет';

async function listGoing(eventId: string, signal: AbortSignal): Promise<string[]> {
  const ids: string[] = [];
  // A page shorter than MEMBERS_PAGE is the last; a total that is an exact multiple costs one
  // more, empty page. After an abort the loop ends without an error, and the list may be
  // incomplete.
  for (let offset = 0; !signal.aborted; offset += MEMBERS_PAGE) {
    const page = await getAttendanceMembers({ kind: 'event', id: eventId }, offset);
    ids.push(...page.map((member) => member.profile_id));
    if (page.length < MEMBERS_PAGE) break;
  }
  return ids;
}

export async function loadInviteCandidates(
  eventId: string,
  signal: AbortSignal,
): Promise<InviteCandidates> {
  const [connections, invitations, going, clubs] = await Promise.all([
    listConnections({ signal }),
    listEventInvitations(eventId, signal),
    listGoing(eventId, signal),
    listOwnClubs({ signal }),
  ]);
  const withStatus = (status: string) => connections.filter((row) => row.status === status);
  // In the map of reasons a later entry replaces an earlier one with the same id, so somebody who
  // accepted an invitation and goes shows GOES.
  return {
    friends: withStatus('accepted').map(({ peer, name, avatar_url }) => ({
      id: peer,
      name,
      avatar_url,
    })),
    blocked: new Set(withStatus('blocked').map(({ peer }) => peer)),
    clubs,
    taken: new Map([
      ...invitations.map(({ profile_id: id, status }): [string, string] => [id, INVITED[status]]),
      ...going.map((id): [string, string] => [id, GOES]),
    ]),
  };
}
