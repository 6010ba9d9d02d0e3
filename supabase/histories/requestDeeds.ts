/*
 * Takes a trip request from 'requested' through 'offered' to 'closed', with the client and the
 * guide each having their own deeds. The World holds one request, and a new one fits only when
 * there is none or the last is closed. Accepting turns the request into world.trip and hands its
 * title and meeting words over to that trip. An offer must come first, because it is what creates
 * the meeting words.
 */
import { say, type Deeds } from './deed';
import { begin, command, nameRoute, plan } from './tripDeeds';
import type { Rider, World } from './world';

const isOpen = (world: World) => world.request !== null && world.request.status !== 'closed';

/**
 * The request's id is both the target of the command and the key by which command looks up the
 * revision.
 */
const change = (world: World, a: Rider, step: number, action: string, input: object = {}) =>
  command(world, a, step, action, ['request', world.request!.id], input);

/** A guide and a rider agree on a trip of their own. */
export const REQUEST_DEEDS: Deeds = {
  'asks for a trip': {
    fits: (world, _, b) => !isOpen(world) && world.guides.has(b),
    may: (world, a, b) =>
      world.guides.get(b)!.isShown && !world.isBlocked(a, b) && !world.suspended.has(a),
    async do(world, a, b, step) {
      // The route is renamed first, so that its title and the words said in then carry the same
      // step. The requested date below is the UTC day, the first ten characters of the ISO time.
      await nameRoute(world, b, step);
      await command(world, a, step, 'request_create', [null, world.id(step)], {
        guide_id: world.ids[b],
        program_id: world.guides.get(b)!.route,
        program_revision: 1,
        requested_dates: [plan(world, b, step).starts_at.toISOString().slice(0, 10)],
        party_size: 1,
      });
    },
    then(world, a, b, step) {
      // There is no trip yet, so the words belong to 'nothing' and are dealt to the two alone.
      // Accepting the offer relabels this same object.
      const title = say(world, null, 'nothing', step);
      title.dealt = new Set([a, b]);
      world.request = {
        id: world.id(step),
        client: a,
        guide: b,
        status: 'requested',
        title,
        meeting: null,
      };
    },
  },
  'makes an offer': {
    fits: isOpen,
    may: (world, a) => world.request!.guide === a && !world.suspended.has(a),
    do: (world, a, _, step) =>
      change(world, a, step, 'offer_save', {
        ...plan(world, a, step),
        party_size: 1,
        total_minor: 100,
        included: 'Гид',
        excluded: '',
        cancellation: 'Бесплатно',
        expires_at: plan(world, a, step).starts_at,
      }),
    then(world, a, _, step) {
      const request = world.request!;
      // A new offer replaces the old one, whose words are taken from both riders before the
      // reference to them is lost.
      request.meeting?.dealt.clear();
      request.meeting = say(world, null, 'trip meeting', step);
      // Relabelled at once, so that filters on 'trip meeting' pass over an offer nobody has
      // accepted.
      request.meeting.of = 'nothing';
      request.meeting.dealt = new Set([a, request.client]);
      request.status = 'offered';
    },
  },
  'accepts the offer': {
    fits: (world) => isOpen(world) && world.trip === null,
    may: (world, a) =>
      world.request!.client === a && world.request!.status === 'offered' && !world.suspended.has(a),
    // The trip is begun here and not in then, so it already exists when then adds the client's
    // place.
    async do(world, a, _, step) {
      const { id, guide } = world.request!;
      await change(world, a, step, 'offer_accept');
      const { rows } = await world.backend.db.query<{ event_id: string }>(
        'select event_id from private.guide_requests where id = $1',
        [id],
      );
      // Only the backend knows it.
      begin(world, rows[0]!.event_id, guide, true);
    },
    then(world, a, _, step) {
      const { title, meeting } = world.request!;
      title.of = 'trip title';
      meeting!.of = 'trip meeting';
      // The client skips 'pending'. This one confirmed place makes an agreed trip full.
      world.trip!.places.set(a, { id: world.id(step), status: 'confirmed' });
      world.trip!.company.add(a);
      world.request!.status = 'closed';
    },
  },
  'closes the request': {
    fits: isOpen,
    // Either side may close, even while suspended.
    may: (world, a) => [world.request!.client, world.request!.guide].includes(a),
    do: (world, a, _, step) => change(world, a, step, 'request_close'),
    then: (world) => void (world.request!.status = 'closed'),
  },
};
