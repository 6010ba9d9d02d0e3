/*
 * Changes what stands between two riders and what becomes of one rider's account, and carries the
 * effects into the outing, club, trip and group. Friendships and talks are found by a key from
 * pair, while a block is kept under the two names joined in order, blocker first. A block
 * therefore has a direction, but it ends ties both ways. Beginning anew empties the World of the
 * old account step by step, and the rider's own words must go first because later steps look at
 * the words that are left.
 */
import { forget, owned, type Deeds } from './deed';
import { leaveGroup } from './groupDeeds';
import { callOff, deleteOuting, leaveOuting } from './outingDeeds';
import { leaveTripBehind, partFromGuide } from './tripDeeds';
import { pair, type Rider, type World } from './world';

const connect = (world: World, a: Rider, b: Rider, action: string) =>
  world.call(a, 'rider_connection', owned(world, a, { p_peer: world.ids[b], p_action: action }));

/**
 * The time is put into the statement as an SQL expression, now() or null, which a bound parameter
 * would not be. The id is bound.
 */
const suspend = (world: World, rider: Rider, time: string) =>
  world.backend.db.query(
    `update private.community_members set suspended_at = ${time} where profile_id = $1`,
    [world.ids[rider]],
  );

/** What a block ends for one of the two. */
function partFrom(world: World, rider: Rider, other: Rider): void {
  // Works in one direction, ending the rider's part in what belongs to the other, so 'blocks'
  // calls it twice with the names swapped.
  const { outing, club } = world;
  if (outing?.author === other) {
    leaveOuting(world, rider);
    if (world.isInvited(rider)) outing.invitations.set(rider, 'revoked');
  }
  // The map goes from the asking rider to the one the request came by. The request ends if that is
  // the other rider, or if the other owns the club.
  if (club.requests.get(rider) === other || club.roles.get(other) === 'owner') {
    club.requests.delete(rider);
  }
  partFromGuide(world, rider, other);
}

/** The outing of a deleted account stays for those who wrote in its chat. */
function leaveOutingBehind(world: World, rider: Rider): void {
  const { outing } = world;
  if (!outing) return;
  // Comes before the removal below, while those to be told are still in going and the invitations.
  if (outing.author === rider) callOff(world);
  // Whom the author has sent away stays away.
  for (const riders of [outing.going, outing.wentOnce, outing.invitations]) riders.delete(rider);
  // A null author means an earlier deletion left the outing behind, so each later departure checks
  // again whether it can stay.
  if (outing.author === rider || outing.author === null) {
    // The leaving rider's own words are forgotten before this is called, so only the words of
    // others keep the outing.
    const isAlive = outing.going.size > 0 && world.words.some(({ of }) => of === 'outing');
    if (!isAlive) return deleteOuting(world);
    // With a null author isAuthor is false for every rider, which closes the author's deeds.
    Object.assign(outing, { author: null, audience: 'invite' });
    outing.invitations.clear();
    forget(world, ({ of }) => of === 'meeting');
  }
}

function leaveClubBehind(world: World, rider: Rider): void {
  const { roles, requests } = world.club;
  // Read before the role is deleted, or it would be false for everyone.
  const wasOwner = roles.get(rider) === 'owner';
  roles.delete(rider);
  requests.delete(rider);
  for (const [asking, by] of requests) if (by === rider) requests.delete(asking);
  // The first admin in the map's order inherits, or else the first member left. With a member, an
  // admin and a member, the second becomes owner; with nobody left there is no heir.
  const heir = [...roles].find(([, role]) => role === 'admin') ?? [...roles][0];
  if (wasOwner && heir) roles.set(heir[0], 'owner');
}

export const RIDER_DEEDS: Deeds = {
  befriends: {
    fits: (world, a, b) => !world.areFriends(a, b),
    may: (world, a, b) => !world.isBlocked(a, b) && !world.suspended.has(a),
    async do(world, a, b) {
      await connect(world, a, b, 'request');
      // The acceptance is sent as the other rider, once the request has gone through.
      await connect(world, b, a, 'accept');
    },
    then(world, a, b) {
      world.friends.add(pair(a, b));
      // An existing talk is opened again, but none is created.
      const talk = world.talks.get(pair(a, b));
      if (talk) talk.isOpen = true;
    },
  },
  'is no longer a friend of': {
    fits: (world, a, b) => world.areFriends(a, b),
    may: () => true,
    do: (world, a, b) => connect(world, a, b, 'remove'),
    then: (world, a, b) => void world.friends.delete(pair(a, b)),
  },
  blocks: {
    fits: (world, a, b) => !world.blocks.has(a + b),
    may: () => true,
    do: (world, a, b) => connect(world, a, b, 'block'),
    then(world, a, b) {
      world.friends.delete(pair(a, b));
      world.blocks.add(a + b);
      partFrom(world, a, b);
      partFrom(world, b, a);
    },
  },
  unblocks: {
    fits: (world, a, b) => world.blocks.has(a + b),
    may: () => true,
    do: (world, a, b) => connect(world, a, b, 'unblock'),
    then: (world, a, b) => void world.blocks.delete(a + b),
  },
  'is suspended': {
    fits: (world, a) => !world.suspended.has(a),
    may: () => true,
    do: (world, a) => suspend(world, a, 'now()'),
    then: (world, a) => void world.suspended.add(a),
  },
  'is pardoned': {
    fits: (world, a) => world.suspended.has(a),
    may: () => true,
    do: (world, a) => suspend(world, a, 'null'),
    then: (world, a) => void world.suspended.delete(a),
  },
  'begins anew with the same phone': {
    may: () => true,
    // The old account goes before the new one signs up under the same rider name. The name thus
    // lives on in the World, and then has to take it out of what the old account had.
    async do(world, a, _, step) {
      await world.call(a, 'chat_request_account_deletion', {});
      await world.signUp(a, step);
    },
    then(world, a) {
      forget(world, ({ by }) => by === a);
      for (const { told } of world.words) told.delete(a);
      // Looking for a name inside a key works only while no rider's name is part of another's.
      for (const key of [...world.friends]) if (key.includes(a)) world.friends.delete(key);
      // Whom others have blocked stays blocked.
      for (const key of [...world.blocks]) if (key.startsWith(a)) world.blocks.delete(key);
      for (const [key, talk] of [...world.talks]) {
        talk.riders.delete(a);
        if (key.includes(a)) world.talks.delete(key);
      }
      world.linked.delete(a);
      leaveClubBehind(world, a);
      leaveOutingBehind(world, a);
      leaveTripBehind(world, a);
      // Without a group the loop runs zero times, so the assertion inside it holds.
      for (const [called, by] of world.group?.invitations ?? []) {
        if (a === by || a === called) world.group!.invitations.delete(called);
      }
      world.group?.calls.delete(a);
      leaveGroup(world, a);
    },
  },
};
