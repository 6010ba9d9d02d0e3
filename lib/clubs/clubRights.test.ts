import { randomUUID } from 'node:crypto';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

/** Everybody who has to do with the club of each test, by what they are to it. */
const ROLES = [
  'owner',
  'admin',
  'member',
  'stranger',
  'admin2',
  'asking',
  'invited',
  'friend',
] as const;
type Role = (typeof ROLES)[number];

let backend: TestBackend;
const riders = {} as Record<Role, TestRider>;

beforeAll(async () => {
  backend = await startTestBackend();
  for (const role of ROLES) riders[role] = await backend.createRider(`Райдер ${role}`);
  // All of them know the one who may be invited: what differs is their role alone.
  await backend.db.query(
    `insert into public.friendships (user_low, user_high, requester_id, status)
      select least(p.id, $1), greatest(p.id, $1), $1, 'accepted' from public.profiles p where p.id <> $1`,
    [riders.friend.id],
  );
});
afterAll(() => backend.close());

async function createClub(): Promise<string> {
  const club = randomUUID();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Лесная команда', 'both', 'request')`,
    [club],
  );
  for (const role of ['owner', 'admin', 'member', 'admin2'] as const) {
    await backend.db.query('insert into private.club_members values ($1, $2, $3)', [
      club,
      riders[role].id,
      role.replace('2', ''),
    ]);
  }
  await backend.db.query(
    'insert into private.club_requests (club_id, profile_id, invited_by) values ($1, $2, null), ($1, $3, $4)',
    [club, riders.asking.id, riders.invited.id, riders.owner.id],
  );
  return club;
}

async function revisionOf(club: string, role: Role): Promise<unknown> {
  const { rows } = await backend.db.query<{ revision: number }>(
    'select revision from private.club_requests where club_id = $1 and profile_id = $2',
    [club, riders[role].id],
  );
  return rows[0]?.revision;
}

/** What comes of it in a fresh club: "ok", or why not. */
async function command(role: Role, action: string, peer: Role | null): Promise<string> {
  const club = await createClub();
  const input = peer && { peer: riders[peer].id, revision: await revisionOf(club, peer) };
  const { error } = await riders[role].client.rpc('club_command', {
    p_command: randomUUID(),
    p_id: club,
    p_action: action,
    p_input: input ?? { revision: await revisionOf(club, role) },
    p_expected_owner: riders[role].id,
  });
  return error?.message ?? 'ok';
}

const NO = 'forbidden';
const LAST = 'transfer_owner_first';

test.each<
  [
    action: string,
    peer: Role | null,
    owner: string,
    admin: string,
    member: string,
    stranger: string,
  ]
>([
  // action,    for whom,  owner, admin, member, stranger
  ['promote', 'member', 'ok', NO, NO, NO],
  ['demote', 'admin2', 'ok', NO, NO, NO],
  ['transfer', 'member', 'ok', NO, NO, NO],
  ['transfer', 'friend', 'club_members_changed', NO, NO, NO],
  ['archive', null, LAST, NO, NO, NO],
  ['remove', 'member', 'ok', 'ok', NO, NO],
  ['remove', 'admin2', 'ok', NO, NO, NO],
  ['remove', 'owner', NO, NO, NO, NO],
  ['invite', 'friend', 'ok', 'ok', NO, NO],
  ['invite', 'stranger', 'invite_contacts_only', 'invite_contacts_only', NO, NO],
  ['accept', 'asking', 'ok', 'ok', NO, NO],
  ['decline', 'asking', 'ok', 'ok', NO, NO],
  ['cancel', 'invited', 'ok', 'ok', NO, NO],
  // Nobody answers in the place of a rider who was invited.
  ['accept', 'invited', 'request_conflict', 'request_conflict', NO, NO],
  ['request', null, 'already_member', 'already_member', 'already_member', 'ok'],
  ['leave', null, LAST, 'ok', 'ok', 'ok'],
])(
  '%s %s: owner %s, administrator %s, member %s, stranger %s',
  async (action, peer, ...expected) => {
    const answers: string[] = [];
    for (const role of ['owner', 'admin', 'member', 'stranger'] as const) {
      answers.push(await command(role, action, peer));
    }
    expect(answers).toEqual(expected);
  },
);
