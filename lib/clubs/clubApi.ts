import { ACCOUNT_CHANGED, captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import type { RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { assertPublicFields } from '@/lib/publicText/publicTextPolicy';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import type { ClubInput } from './clubInput';
import type { ClubPerson } from './clubPeople';

/*
 * Clubs live on the server only. Every command has an id, which its caller keeps for as long as it
 * repeats the same command: the server carries it out once.
 */

export type ClubRole = 'owner' | 'admin' | 'member';

export interface ClubMember {
  profile_id: string;
  name: string;
  avatar_url: string | null;
  role: ClubRole;
}

/** A rider who asked to join, or whom the club invited, and who still waits. */
export interface ClubRequest {
  profile_id: string;
  name: string;
  avatar_url: string | null;
  kind: 'request' | 'invite';
  revision: number;
}

/** A club as the signed-in rider sees it. */
export interface ClubSnapshot extends Omit<ClubInput, 'location'> {
  id: string;
  location: PickedPlace | null;
  avatar_path: string | null;
  member_count: number;
  /** An edit names the revision that it began with. */
  revision: number;
  /** The viewer's own; null for everybody who is no member. */
  role: ClubRole | null;
  owner: { id: string; name: string; avatar_url: string | null };
  /** The viewer's own request, or the invitation that waits for the viewer. */
  request: { status: string; kind: 'request' | 'invite'; revision: number } | null;
  /** For members. */
  members: ClubMember[];
  events: { id: string; title: string; starts_at: string }[];
  /** For those who run the club. */
  requests: ClubRequest[];
}

export interface ClubDirectoryRow {
  id: string;
  name: string;
  avatar_path: string | null;
  city: string;
  location: PickedPlace | null;
  member_count: number;
  admission: ClubInput['admission'];
  role: ClubRole | null;
  request_status: 'pending' | null;
  request_kind: 'request' | 'invite' | null;
}

/** That a rider belongs to a club. */
export interface ClubBadge {
  profile_id: string;
  id: string;
  name: string;
  avatar_path: string | null;
}

export type ClubAction =
  | 'request'
  | 'cancel'
  | 'accept'
  | 'decline'
  | 'leave'
  | 'invite'
  | 'promote'
  | 'demote'
  | 'remove'
  | 'transfer'
  | 'archive'
  | 'avatar';

interface ClubCommandResult {
  /** Whether it has changed anything that others may see. */
  ok: boolean;
}

/** A page with fewer rows is the last one. */
export const CLUB_PAGE_SIZE = 30;

type Waiting = Pick<RequestOptions, 'signal'>;

/** Who runs a club: the owner and the administrators. */
export function runsClub({ role }: Pick<ClubSnapshot, 'role'>): boolean {
  return role === 'owner' || role === 'admin';
}

/** Outsiders get none of these. */
const NO_LISTS: Pick<ClubSnapshot, 'members' | 'events' | 'requests'> = {
  members: [],
  events: [],
  requests: [],
};

/**
 * Asks the server for the account. Without a session of its own it fails with "unauthorized", after a
 * change of the account on the way with "account_changed".
 */
async function askServer<Result>(
  name: string,
  args: object,
  parse: (answer: unknown) => Result,
  options?: Waiting,
): Promise<Result> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  try {
    return await callBackend(name, { ...args }, parse, { ...options, refusal: UNAUTHORIZED });
  } catch (error) {
    throw account.isCurrent() ? error : new Error(ACCOUNT_CHANGED);
  }
}

export function getClub(id: string, options?: Waiting): Promise<ClubSnapshot> {
  return askServer(
    'club_snapshot',
    { p_id: id },
    (club) => ({ ...NO_LISTS, ...(club as Omit<ClubSnapshot, keyof typeof NO_LISTS>) }),
    options,
  );
}

let badgesRevision = 0;

/** Grows whenever the account has changed a club: badges that were read before may be wrong. */
export function getClubBadgesRevision(): number {
  return badgesRevision;
}

async function command(
  name: 'club_command' | 'club_save_v2',
  commandId: string,
  clubId: string,
  action: string,
  input: object,
): Promise<ClubCommandResult> {
  assertPublicFields('clubs', input);
  const { accountId } = captureAccount(undefined, UNAUTHORIZED);
  const args = {
    p_command: commandId,
    p_id: clubId,
    p_action: action,
    p_input: input,
    p_expected_owner: accountId,
  };
  const result = await askServer(name, args, (answer) => answer as ClubCommandResult);
  if (result.ok) badgesRevision += 1;
  return result;
}

export function clubCommand(
  commandId: string,
  clubId: string,
  action: ClubAction,
  input: { peer?: string; revision?: number; path?: string } = {},
): Promise<ClubCommandResult> {
  return command('club_command', commandId, clubId, action, input);
}

export function saveClub(
  commandId: string,
  clubId: string,
  action: 'create' | 'edit',
  input: ClubInput & { revision?: number; avatar_path?: string },
): Promise<ClubCommandResult> {
  return command('club_save_v2', commandId, clubId, action, input);
}

const asRows = (rows: unknown) => rows as ClubDirectoryRow[];

/** The clubs that the rider belongs to. */
export async function listOwnClubs({ signal }: Waiting = {}): Promise<ClubDirectoryRow[]> {
  const clubs: ClubDirectoryRow[] = [];
  for (let offset = 0; ; offset += CLUB_PAGE_SIZE) {
    const page = await listClubs('', true, '', '', offset, { signal });
    clubs.push(...page.filter(({ role }) => role));
    if (page.length < CLUB_PAGE_SIZE) return clubs;
  }
}

export function listClubs(
  query = '',
  mine = false,
  city = '',
  discipline = '',
  offset = 0,
  options?: Waiting,
): Promise<ClubDirectoryRow[]> {
  const args = {
    p_query: query.trim(),
    p_mine: mine,
    p_city: city.trim(),
    p_discipline: discipline,
    p_offset: offset,
  };
  return askServer('club_directory', args, asRows, options);
}

export function searchClubs(
  query = '',
  mine = false,
  place: PickedPlace | null = null,
  discipline = '',
  offset = 0,
  options?: Waiting,
): Promise<ClubDirectoryRow[]> {
  const args = {
    p_query: query.trim(),
    p_mine: mine,
    p_place: place,
    p_discipline: discipline,
    p_offset: offset,
  };
  return askServer('club_directory_v2', args, asRows, options);
}

export function largestClubs(options?: Waiting): Promise<ClubDirectoryRow[]> {
  return askServer('club_largest', {}, asRows, options);
}

/** For at most 100 riders; `loadBatchedBadges` takes any number. */
export function getClubBadges(profileIds: readonly string[]): Promise<ClubBadge[]> {
  return askServer('club_badges', { p_profiles: profileIds }, (rows) => rows as ClubBadge[]);
}

/** The public address of a club's picture. */
export function clubAvatar(path: string | null | undefined): string | undefined {
  if (!path) return undefined;
  return supabase.storage.from('club-avatars').getPublicUrl(path).data.publicUrl;
}

/**
 * Invites friends, and members of the account's own clubs, to an event. Answers the ids of those who
 * can't be invited; the others are.
 */
export async function inviteClubPeople(
  commandId: string,
  eventId: string,
  people: readonly ClubPerson[],
): Promise<string[]> {
  const { accountId } = captureAccount(undefined, UNAUTHORIZED);
  const args = {
    p_command: commandId,
    p_event: eventId,
    p_people: people.map(({ id, club_id }) => ({ id, club_id })),
    p_expected_owner: accountId,
  };
  return askServer(
    'club_invite_event',
    args,
    (answer) => (answer as { left_out: string[] }).left_out,
  );
}
