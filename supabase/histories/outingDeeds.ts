/*
 * Pairs backend calls about an outing with the change each of them makes in an in-memory World. In
 * an entry, fits asks whether the state has what the deed needs, may asks whether the rider is
 * allowed, do sends the call and then updates the World. Outside publishing, the later parts read
 * world.outing with a non-null assertion, so fits has to hold before they run. The World has room
 * for one outing, and its revision, invitations and sets of riders carry the result of one deed to
 * the next. The exported helpers let a block or a deleted account make the same changes.
 */
import { forget, owned, say, type Deed, type Deeds } from './deed';
import { partFromGroup } from './groupDeeds';
import type { Outing, Rider, World } from './world';

const INPUT = {
  kind: 'ride',
  region: 'Карелия',
  city: 'Сортавала',
  meeting_area: 'Заправка',
  duration_minutes: 120,
  discipline: 'enduro',
  experiences: ['beginner'],
  pace: 'Спокойный',
  terrain: 'Лес',
};

/**
 * The step marks the title in angle brackets and the meeting details in square ones, so step 7
 * gives "К озеру <7>" and "[7]". The start is counted anew at each call, 86,400,000 ms or one day
 * ahead.
 */
const texts = (step: number) => ({
  ...INPUT,
  title: `К озеру <${step}>`,
  meeting_details: `[${step}]`,
  starts_at: new Date(Date.now() + 86_400_000),
});

/** The outing has new words. The meeting point is told in one place only. */
function retitle(world: World, step: number): void {
  // The old meeting words go before the new ones are said; the other way round, the new ones would
  // match the filter too. Titles are not filtered out here.
  forget(world, ({ of }) => of === 'meeting');
  say(world, null, 'title', step);
  say(world, null, 'meeting', step);
}

export function leaveOuting(world: World, rider: Rider): void {
  // Set.delete gives true only if the rider was in the set, so only someone who was going parts
  // from the group. Without an outing the chain gives undefined and nothing happens. The rider
  // stays in wentOnce, which is why 'sends away' still fits after they have left.
  if (world.outing?.going.delete(rider)) partFromGroup(world, rider);
}

/** Whoever goes or thinks about it hears that the outing is off. */
export function callOff(world: World): void {
  const { outing, title } = world;
  if (!outing || outing.isCancelled) return;
  outing.isCancelled = true;
  // Pending invitations count, but declined, revoked and accepted ones do not by themselves. Say
  // riders 1 and 2 are going, 1 is the author, 3 is pending and 4 has declined: 2 and 3 are told.
  const invited = [...outing.invitations].filter(([, status]) => status === 'pending');
  for (const rider of [...outing.going, ...invited.map(([name]) => name)]) {
    if (rider !== outing.author) title!.told.add(rider);
  }
}

export function deleteOuting(world: World): void {
  forget(world, ({ of }) => of === 'meeting' || of === 'outing');
  world.outing = null;
}

/**
 * The second rider matters only for the 'invite' audience: a block between the two then forbids
 * publishing, and that rider becomes the sole invitee.
 */
const publish = (audience: Outing['audience']): Deed => ({
  fits: (world) => world.outing === null && world.group === null,
  may: (world, a, b) =>
    !world.suspended.has(a) && (audience !== 'invite' || !world.isBlocked(a, b)),
  do: (world, a, b, step) =>
    world.call(a, 'social_save_event_v2', {
      p_id: world.id(step),
      p_input: {
        ...texts(step),
        audience,
        invitees: audience === 'invite' ? [world.ids[b]] : [],
      },
      p_expected_revision: null,
    }),
  then(world, a, b, step) {
    // Both do and then take the id from world.id(step), so later calls reach the saved outing only
    // if one step gives one id. The revision starts at 1 and goes up by 1 with each edit, cancel
    // and restore, since those calls send it as the expected one. The author is not put into
    // going.
    world.outing = {
      id: world.id(step),
      revision: 1,
      author: a,
      audience,
      isCancelled: false,
      going: new Set(),
      wentOnce: new Set(),
      sentAway: new Set(),
      invitations: new Map(audience === 'invite' ? [[b, 'pending']] : []),
    };
    retitle(world, step);
  },
});

const hasOuting = (world: World) => world.outing !== null;
/**
 * Needs an outing in the World, so a fits that makes sure of it has to come first.
 */
const isAuthor = (world: World, rider: Rider) => world.outing!.author === rider;

const answer = (accept: boolean) => (world: World, a: Rider) =>
  world.call(
    a,
    'social_decide_invitation',
    owned(world, a, { p_event_id: world.outing!.id, p_accept: accept }),
  );

/**
 * Builds the do of a deed aimed at one other rider. The extra fields are spread last, so they
 * would win over p_event_id and p_peer if a name were the same.
 */
const toPeer = (name: string, more: object) => (world: World, a: Rider, b: Rider) =>
  world.call(
    a,
    name,
    owned(world, a, { p_event_id: world.outing!.id, p_peer: world.ids[b], ...more }),
  );

/**
 * Accepting and going end in the same state. Coming back also wipes out an earlier removal,
 * because the rider leaves sentAway.
 */
function join(world: World, a: Rider): void {
  const { going, wentOnce, sentAway, invitations } = world.outing!;
  going.add(a);
  wentOnce.add(a);
  sentAway.delete(a);
  // Going settles an open or declined invitation as well. A revoked one keeps its status, and a
  // rider without an invitation does not get one, as undefined is not in the list.
  if (['pending', 'declined'].includes(invitations.get(a)!)) invitations.set(a, 'accepted');
}

export const OUTING_DEEDS: Deeds = {
  'publishes for all': publish('everyone'),
  'publishes for friends': publish('friends'),
  'publishes and invites': publish('invite'),
  invites: {
    fits: hasOuting,
    may(world, a, b) {
      const { author, audience, isCancelled, wentOnce, sentAway, invitations } = world.outing!;
      if (isCancelled || world.suspended.has(a)) return false;
      // Inviting is not kept for the author: it is enough to be in the company or to be invited
      // oneself.
      if (!world.inCompany(a) && !world.isInvited(a)) return false;
      // The friend has to be the author's, even when somebody else invites.
      if (audience === 'friends' && !world.areFriends(author, b)) return false;
      const isUnwelcome = sentAway.has(b) || invitations.get(b) === 'revoked';
      // The author can ask back a rider who is not a friend, if that rider once went, was sent
      // away and has not declined. Take such a rider with no invitation left: the author gets true
      // if no block stands in the way, while another member gets false because sentAway makes the
      // rider unwelcome.
      const isAskedBack =
        a === author && sentAway.has(b) && wentOnce.has(b) && invitations.get(b) !== 'declined';
      return (
        (world.areFriends(a, b) || isAskedBack) &&
        !world.isBlocked(author, b) &&
        (a === author || !isUnwelcome)
      );
    },
    do: (world, a, b, step) =>
      world.call(
        a,
        'club_invite_event',
        owned(world, a, {
          p_command: world.id(step),
          p_event: world.outing!.id,
          p_people: [{ id: world.ids[b] }],
        }),
      ),
    // Someone in the company keeps the status they have. For others 'pending' overwrites an older
    // answer, be it declined or revoked.
    then: (world, _, b) => void (world.inCompany(b) || world.outing!.invitations.set(b, 'pending')),
  },
  'takes the invitation back from': {
    fits: (world, _, b) => world.isInvited(b),
    may: isAuthor,
    do: toPeer('social_invite_person', { p_revoke: true }),
    // The status is kept as 'revoked' instead of being deleted, because 'invites' reads it to stop
    // anyone but the author from inviting this rider again.
    then: (world, _, b) => void (world.isInvited(b) && world.outing!.invitations.set(b, 'revoked')),
  },
  accepts: {
    fits: hasOuting,
    may: (world, a) => world.outing!.invitations.get(a) === 'pending' && !world.outing!.isCancelled,
    do: answer(true),
    then: join,
  },
  declines: {
    fits: hasOuting,
    // Unlike accepting, declining is still allowed when the outing is cancelled.
    may: (world, a) => world.outing!.invitations.get(a) === 'pending',
    do: answer(false),
    then: (world, a) => void world.outing!.invitations.set(a, 'declined'),
  },
  goes: {
    // The comparison with false matters: without an outing the chain gives undefined, and a plain
    // negation would let the deed fit.
    fits: (world, a) => world.outing?.going.has(a) === false,
    may: (world, a) => world.mayJoin(a),
    do: (world, a) =>
      world.call(a, 'calendar_set_going', {
        p_kind: 'event',
        p_id: world.outing!.id,
        p_going: true,
      }),
    then: join,
  },
  'stays at home': {
    fits: (world, a) => world.outing?.going.has(a) === true,
    may: () => true,
    do: (world, a) =>
      world.call(a, 'calendar_set_going', {
        p_kind: 'event',
        p_id: world.outing!.id,
        p_going: false,
      }),
    then: leaveOuting,
  },
  'sends away': {
    fits: (world, _, b) => world.outing?.wentOnce.has(b) === true,
    may: isAuthor,
    do: toPeer('social_remove_participant', {}),
    then(world, _, b) {
      const { going, sentAway, invitations } = world.outing!;
      // This has to come before leaveOuting, which takes the rider out of going. A rider who had
      // already left by themselves is not marked as sent away.
      if (going.has(b)) sentAway.add(b);
      leaveOuting(world, b);
      // A declined answer outlives the removal and later keeps the author from asking back someone
      // who is not a friend.
      if (invitations.get(b) !== 'declined') invitations.delete(b);
    },
  },
  edits: {
    fits: (world) => hasOuting(world) && !world.outing!.isCancelled,
    may: (world, a) => isAuthor(world, a) && !world.suspended.has(a),
    // The audience goes back as it was and invitees is empty, in line with then, which touches
    // only the revision and the words.
    do: (world, a, _, step) =>
      world.call(a, 'social_save_event_v2', {
        p_id: world.outing!.id,
        p_input: { ...texts(step), audience: world.outing!.audience, invitees: [] },
        p_expected_revision: world.outing!.revision,
      }),
    then(world, _, __, step) {
      world.outing!.revision += 1;
      retitle(world, step);
    },
  },
  'calls off': {
    // A suspended author may still call off, though not edit or take up again.
    fits: (world) => hasOuting(world) && !world.outing!.isCancelled,
    may: isAuthor,
    do: (world, a) =>
      world.call(a, 'social_cancel_event', {
        p_event_id: world.outing!.id,
        p_expected_revision: world.outing!.revision,
      }),
    then(world) {
      // callOff leaves the revision alone, so the increment for this call is made here.
      callOff(world);
      world.outing!.revision += 1;
    },
  },
  'takes up again': {
    fits: (world) => hasOuting(world) && world.outing!.isCancelled,
    may: (world, a) => isAuthor(world, a) && !world.suspended.has(a),
    do: (world, a, _, step) =>
      world.call(
        a,
        'social_restore_event',
        owned(world, a, {
          p_id: world.outing!.id,
          p_input: { ...texts(step), audience: world.outing!.audience, invitees: [] },
          p_expected_revision: world.outing!.revision,
        }),
      ),
    // Calling off keeps going and the invitations, so clearing the flag brings the outing back
    // with the same people and new words.
    then(world, _, __, step) {
      world.outing!.revision += 1;
      world.outing!.isCancelled = false;
      retitle(world, step);
    },
  },
  'deletes the outing': {
    // An outing has to be called off before it can be deleted.
    fits: (world) => hasOuting(world) && world.outing!.isCancelled,
    may: isAuthor,
    do: (world, a) =>
      world.call(
        a,
        'social_delete_cancelled_event',
        owned(world, a, {
          p_event_id: world.outing!.id,
          p_expected_revision: world.outing!.revision,
        }),
      ),
    then: deleteOuting,
  },
  'links a ride': {
    // Covers a first link only: a rider already in linked does not fit, and the expected revision
    // is always 0.
    fits: (world, a) => hasOuting(world) && !world.linked.has(a),
    may: () => true,
    do: (world, a, _, step) =>
      world.call(
        a,
        'session_event_link_set',
        owned(world, a, {
          p_session_id: world.rides[a],
          p_target: { kind: 'event', id: world.outing!.id },
          p_expected_revision: 0,
          p_command_id: world.id(step),
        }),
      ),
    then: (world, a) => void world.linked.add(a),
  },
};
