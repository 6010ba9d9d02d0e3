import { owned, type Deed, type Deeds } from './deed';
import type { Rider, World } from './world';

async function command(
  world: World,
  rider: Rider,
  action: string,
  step: number,
  peer?: Rider,
): Promise<void> {
  const { rows } = await world.backend.db.query<{ revision: string }>(
    'select revision from private.club_requests where club_id = $1 and profile_id = $2',
    [world.club.id, world.ids[peer ?? rider]],
  );
  const input = { peer: peer && world.ids[peer], revision: rows[0]?.revision };
  await world.call(
    rider,
    'club_command',
    owned(world, rider, {
      p_command: world.id(step),
      p_id: world.club.id,
      p_action: action,
      p_input: input,
    }),
  );
}

const roleOf = (world: World, rider: Rider) => world.club.roles.get(rider);
const runsClub = (world: World, rider: Rider) =>
  roleOf(world, rider) === 'owner' || roleOf(world, rider) === 'admin';

/** An invitation is good for as long as its sender could still send it. */
function endOffice(world: World, rider: Rider): void {
  const { requests } = world.club;
  for (const [asking, by] of requests) if (by === rider) requests.delete(asking);
}

const changeRole = (action: 'promote' | 'demote', role: 'admin' | 'member'): Deed => ({
  fits: (world, _, b) => world.club.roles.has(b),
  may: (world, a, b) => roleOf(world, a) === 'owner' && roleOf(world, b) !== 'owner',
  do: (world, a, b, step) => command(world, a, action, step, b),
  then(world, _, b) {
    world.club.roles.set(b, role);
    if (role === 'member') endOffice(world, b);
  },
});

export const CLUB_DEEDS: Deeds = {
  'asks for admission': {
    fits: (world, a) => !world.club.requests.has(a),
    may: (world, a) => world.mayEnterClub(a) && !world.suspended.has(a),
    do: (world, a, _, step) => command(world, a, 'request', step),
    then: (world, a) => void world.club.requests.set(a, null),
  },
  admits: {
    fits: (world, _, b) => world.club.requests.get(b) === null,
    may: (world, a, b) => runsClub(world, a) && world.mayEnterClub(b) && !world.suspended.has(a),
    do: (world, a, b, step) => command(world, a, 'accept', step, b),
    then(world, _, b) {
      world.club.requests.delete(b);
      world.club.roles.set(b, 'member');
    },
  },
  'invites to the club': {
    fits: (world, _, b) => !world.club.requests.has(b),
    may: (world, a, b) =>
      runsClub(world, a) &&
      world.mayEnterClub(b) &&
      world.areFriends(a, b) &&
      !world.suspended.has(a),
    do: (world, a, b, step) => command(world, a, 'invite', step, b),
    then: (world, a, b) => void world.club.requests.set(b, a),
  },
  'follows into the club': {
    may: (world, a) =>
      !!world.club.requests.get(a) && world.mayEnterClub(a) && !world.suspended.has(a),
    do: (world, a, _, step) => command(world, a, 'accept', step),
    then(world, a) {
      world.club.requests.delete(a);
      world.club.roles.set(a, 'member');
    },
  },
  promotes: changeRole('promote', 'admin'),
  demotes: changeRole('demote', 'member'),
  expels: {
    fits: (world, _, b) => world.club.roles.has(b),
    may(world, a, b) {
      const role = roleOf(world, b);
      return role === 'member'
        ? runsClub(world, a)
        : role === 'admin' && roleOf(world, a) === 'owner';
    },
    do: (world, a, b, step) => command(world, a, 'remove', step, b),
    then(world, _, b) {
      world.club.roles.delete(b);
      endOffice(world, b);
    },
  },
  'leaves the club': {
    fits: (world, a) => world.club.roles.has(a),
    may: (world, a) => roleOf(world, a) !== 'owner',
    do: (world, a, _, step) => command(world, a, 'leave', step),
    then(world, a) {
      world.club.roles.delete(a);
      endOffice(world, a);
    },
  },
};
