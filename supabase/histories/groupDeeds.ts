import { owned, type Deeds } from './deed';
import type { Rider, World } from './world';

const group = (world: World, rider: Rider, action: string, payload: object = {}) =>
  world.call(
    rider,
    'recording_group',
    owned(world, rider, {
      p_action: action,
      p_payload: { groupId: world.group?.id, ...payload },
    }),
  );

const invitation = (world: World, rider: Rider, action: string, payload: object = {}) =>
  world.call(
    rider,
    'recording_invitations',
    owned(world, rider, {
      p_action: action,
      p_payload: { groupId: world.group?.id, ...payload },
    }),
  );

/** Rides with the group and shows the others where. */
async function showIn(world: World, rider: Rider, groupId: string, step: number): Promise<void> {
  const activation = (action: string, payload: object) =>
    world.call(
      rider,
      'recording_activate_group',
      owned(world, rider, { p_action: action, p_payload: payload }),
    );
  const before = (await activation('state', {})) as { groupId: string | null; revision: number };
  await activation('activate', {
    groupId,
    commandId: world.id(step),
    expectedPreviousGroupId: before.groupId,
    expectedRevision: before.revision,
  });
  await group(world, rider, 'sharing', { groupId, enabled: true });
  const measuredAt = new Date().toISOString();
  await group(world, rider, 'position', { groupId, lat: step + 0.5, lng: 30, measuredAt });
}

const staysForHelpOnly = (world: World, rider: Rider) =>
  world.group!.leaving.has(rider) &&
  !world.inCompany(rider) &&
  !world.group!.invitations.has(rider);

export function leaveGroup(world: World, rider: Rider): void {
  if (!world.group?.members.delete(rider)) return;
  world.group.leaving.delete(rider);
  world.group.invitations.delete(rider);
  if (world.group.members.size === 0) world.group = null;
}

/** The rider has left the company of the outing. Nobody is left alone who needs help. */
export function partFromGroup(world: World, rider: Rider): void {
  if (!world.group) return;
  const { invitations, members } = world.group;
  for (const [called, by] of invitations) {
    if (called === rider || (by === rider && !members.has(called))) invitations.delete(called);
  }
  if (world.group.calls.has(rider)) world.group.leaving.add(rider);
  else leaveGroup(world, rider);
}

export const GROUP_DEEDS: Deeds = {
  rides: {
    fits: (world) => world.outing !== null,
    may: (world, a) => world.inCompany(a),
    async do(world, a, _, step) {
      const payload = { commandId: world.id(step), eventId: world.outing!.id };
      const { id } = (await group(world, a, 'create', payload)) as { id: string };
      await showIn(world, a, id, step);
    },
    then(world, a, _, step) {
      world.group ??= {
        id: world.id(step),
        members: new Map(),
        leaving: new Set(),
        calls: new Map(),
        invitations: new Map(),
      };
      world.group.members.set(a, step);
    },
  },
  'calls along': {
    fits: (world) => world.group !== null,
    may(world, a, b) {
      const isThere = world.group!.members.has(a) && !staysForHelpOnly(world, a);
      return isThere && world.areFriends(a, b) && !world.suspended.has(a);
    },
    do: (world, a, b, step) =>
      invitation(world, a, 'add', {
        commandId: world.id(step),
        recipients: [{ id: world.ids[b], source: 'friend' }],
      }),
    then({ group: riding }, a, b) {
      const { members, invitations } = riding!;
      if (!members.has(b) && !invitations.has(b)) invitations.set(b, a);
    },
  },
  'comes along': {
    fits: (world) => world.group !== null,
    may: (world, a) => world.isCalledAlong(a) || world.group!.members.has(a) || world.inCompany(a),
    async do(world, a, _, step) {
      await invitation(world, a, 'accept');
      await showIn(world, a, world.group!.id, step);
    },
    then: (world, a, _, step) => void world.group!.members.set(a, step),
  },
  quits: {
    fits: (world, a) => world.group?.members.has(a) === true,
    may: (world, a) => !world.group!.calls.has(a),
    do: (world, a) => group(world, a, 'leave'),
    then: leaveGroup,
  },
  'calls for help': {
    fits: (world, a) => world.group !== null && !world.group.calls.has(a),
    may: (world, a) => world.group!.members.has(a),
    do: (world, a, _, step) => group(world, a, 'sos', { commandId: world.id(step) }),
    then: (world, a, _, step) => void world.group!.calls.set(a, world.id(step)),
  },
  'is safe': {
    fits: (world, a) => world.group?.calls.has(a) === true,
    may: () => true,
    do: (world, a) => group(world, a, 'resolve', { incidentId: world.group!.calls.get(a) }),
    then(world, a) {
      world.group!.calls.delete(a);
      if (staysForHelpOnly(world, a)) leaveGroup(world, a);
    },
  },
};
