import { owned, say, type Deed, type Deeds } from './deed';
import { pair, type Rider, type Words, type World } from './world';

const lastWords = (world: World, rider: Rider): Words | undefined =>
  world.words.findLast(({ by, of }) => by === rider && of !== 'nothing' && of !== 'application');

/** Null where messages are no longer of a chat. */
function chatOf(world: World, of: Words['of']): { p_kind: string; p_id: string } | null {
  if (of === 'outing') return { p_kind: 'event', p_id: world.outing!.id };
  if (of === 'trip') return { p_kind: 'event', p_id: world.trip!.id };
  if (of === 'club') return { p_kind: 'team', p_id: world.club.id };
  return typeof of === 'string' ? null : { p_kind: 'direct', p_id: of.id };
}

function isIn(world: World, rider: Rider, of: Words['of']): boolean {
  if (of === 'outing') return world.inCompany(rider);
  if (of === 'trip') return world.inTrip(rider);
  if (of === 'club') return world.club.roles.has(rider);
  return typeof of !== 'string' && of.riders.has(rider);
}

function mayWrite(world: World, rider: Rider, of: Words['of']): boolean {
  if (world.suspended.has(rider) || !isIn(world, rider, of)) return false;
  if (of === 'outing') return !world.outing!.isCancelled;
  if (of === 'trip') return !world.trip!.isCancelled;
  if (typeof of === 'string') return true;
  const [a, b] = [...of.riders];
  return b !== undefined && of.isOpen && !world.isBlocked(a!, b);
}

const write = (of: 'outing' | 'club' | 'trip'): Deed => ({
  fits: (world) => world[of] !== null,
  may: (world, a) => mayWrite(world, a, of),
  do: (world, a, _, step) =>
    world.call(
      a,
      'messenger_send',
      owned(world, a, {
        ...chatOf(world, of),
        p_message_id: world.id(step),
        p_payload: { v: 2, kind: 'text', text: `<${step}>` },
      }),
    ),
  then: (world, a, _, step) => say(world, a, of, step),
});

const change = (world: World, rider: Rider, text: string, isDeletion: boolean) => {
  const words = lastWords(world, rider)!;
  const message = { p_message_id: words.id, p_text: text, p_delete: isDeletion };
  return world.call(
    rider,
    'messenger_edit',
    owned(world, rider, { ...chatOf(world, words.of), ...message }),
  );
};

export const CHAT_DEEDS: Deeds = {
  'writes to the company': write('outing'),
  'writes to the club': write('club'),
  'writes to': {
    may(world, a, b) {
      const talk = world.talks.get(pair(a, b));
      const isOpen = !talk || talk.isOpen || talk.requester === b;
      return isOpen && !world.isBlocked(a, b) && !world.suspended.has(a);
    },
    async do(world, a, b, step) {
      const { conversation_id: id } = (await world.call(
        a,
        'dm_send',
        owned(world, a, { p_peer: world.ids[b], p_id: world.id(step), p_body: `<${step}>` }),
      )) as { conversation_id: string };
      // Only the backend knows it.
      if (!world.talks.has(pair(a, b))) {
        const isOpen = world.areFriends(a, b);
        world.talks.set(pair(a, b), { id, riders: new Set([a, b]), isOpen, requester: a });
      } else world.talks.get(pair(a, b))!.isOpen = true;
    },
    then: (world, a, b, step) => say(world, a, world.talks.get(pair(a, b))!, step),
  },
  'takes back the last words': {
    fits: (world, a) => lastWords(world, a) !== undefined,
    may: (world, a) => isIn(world, a, lastWords(world, a)!.of),
    do: (world, a) => change(world, a, '', true),
    then: (world, a) => void (lastWords(world, a)!.of = 'nothing'),
  },
  'corrects the last words': {
    fits: (world, a) => lastWords(world, a) !== undefined,
    may: (world, a) => mayWrite(world, a, lastWords(world, a)!.of),
    do: (world, a, _, step) => change(world, a, `<${step}>`, false),
    then: (world, a, _, step) => void (lastWords(world, a)!.text = `<${step}>`),
  },
};

export const TRIP_CHAT_DEEDS: Deeds = { 'writes to the trip': write('trip') };
