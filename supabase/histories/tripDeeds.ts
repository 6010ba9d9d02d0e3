/*
 * Sends what guides, clients and leaders do around one trip to the backend, and records the
 * outcome in world.trip. Most deeds go through command, which reads the current revision before it
 * sends. A place moves from 'pending' to 'confirmed' or 'gone', a lead from 'pending' to
 * 'accepted' or out of the map, and the confirmed place or accepted lead also puts the rider into
 * company. Published and agreed trips both start in begin, but differ in how many places they have
 * and whether they recruit. Blocks and deleted accounts come in through partFromGuide and
 * leaveTripBehind.
 */
import { forget, owned, say, type Deed, type Deeds } from './deed';
import type { Rider, Trip, World } from './world';

const PLACE = {
  latitude: 43.6,
  longitude: 39.7,
  city: 'Сочи',
  region: 'Краснодарский край',
  label: 'Сочи',
  searchArea: { regionId: '23', cityId: '77' },
};
const PROFILE = {
  title: 'Горы у моря',
  description: 'Вожу по хребтам',
  experience: 'Десять лет',
  areas: [PLACE],
  photos: [],
};
const ROUTE = {
  title: 'Хребет',
  description: 'Подъём по лесной дороге',
  difficulty: 'intermediate',
  included: 'Гид',
  excluded: '',
  cancellation: 'За три дня бесплатно',
  photos: [],
  rental: false,
  days: 2,
  max_party: 6,
  price_minor: 1_250_050,
  price_unit: 'person',
  price_period: 'day',
  price_from: false,
};
/**
 * Two confirmed places fill a published trip; an agreed one is full with one.
 */
const CAPACITY = 2;
/**
 * A day is 86,400,000 ms, so inDays(10) lies 240 hours ahead. TIMES calls it once, when the module
 * loads, and so stays fixed through a run.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000);
// The same for all: a guide who moves nothing can still edit when riders have applied.
const TIMES = { starts_at: inDays(10), ends_at: inDays(11), timezone: 'Europe/Moscow' };

/**
 * Between two calls only the route and the meeting text differ, the latter being "[12]" for step
 * 12. The route is undefined for a rider who is not a guide.
 */
export const plan = (world: World, guide: Rider, step: number) => ({
  ...TIMES,
  program_id: world.guides.get(guide)?.route,
  place: PLACE,
  meeting: `[${step}]`,
  minimum: 1,
});

/**
 * The placeholders follow the order of the keys given to command. Only a leader needs two, the
 * trip and the rider.
 */
const REVISIONS = {
  profile: 'select revision from private.guide_profiles where id = $1',
  trip: 'select revision from private.guide_trips where event_id = $1',
  leader: 'select revision from private.guide_leaders where event_id = $1 and profile_id = $2',
  application: 'select revision from private.guide_applications where id = $1',
  request: 'select revision from private.guide_requests where id = $1',
};

/** Sends a command as a phone does that has just read what it changes. */
export async function command(
  world: World,
  rider: Rider,
  step: number,
  action: string,
  [kind, ...keys]: [keyof typeof REVISIONS | null, string, string?],
  input: object = {},
): Promise<void> {
  // A null kind skips the query, as for things that are being created, and null is then sent as
  // the expected revision. The same happens if no row is found. All keys serve the query but only
  // the first becomes p_id: for a leader, the trip and the rider find the revision, and the trip's
  // id is sent.
  const { rows } = kind
    ? await world.backend.db.query<{ revision: number }>(REVISIONS[kind], keys)
    : { rows: [] };
  await world.call(
    rider,
    'guide_command',
    owned(world, rider, {
      p_command: world.id(step),
      p_action: action,
      p_id: keys[0],
      p_input: input,
      p_expected_revision: rows[0]?.revision ?? null,
    }),
  );
}

/** The title goes with the route, so that each trip has its own. */
export const nameRoute = (world: World, guide: Rider, step: number) =>
  world.backend.db.query(
    `update private.guide_programs set data = data || jsonb_build_object('title', $2::text) where id = $1`,
    [world.guides.get(guide)?.route, `Хребет <${step}>`],
  );

/**
 * Replaces whatever trip the World had. An agreed trip starts without recruiting, and takes
 * applications only after givePlaceBack has turned that on.
 */
export function begin(world: World, id: string, guide: Rider, isAgreed: boolean): Trip {
  return (world.trip = {
    id,
    guide,
    isAgreed,
    isCancelled: false,
    isRecruiting: !isAgreed,
    company: new Set(),
    places: new Map(),
    leaders: new Map(),
  });
}

const hasTrip = (world: World) => world.trip !== null;
const isGuide = (world: World, rider: Rider) => world.trip!.guide === rider;
/**
 * Gives undefined both without a trip and without a place, so callers need no check of their own.
 */
const placeOf = (world: World, rider: Rider) => world.trip?.places.get(rider);
/**
 * A missing place counts as 'gone', so only a pending or confirmed one makes a client.
 */
const isClient = (world: World, rider: Rider) =>
  ['pending', 'confirmed'].includes(placeOf(world, rider)?.status ?? 'gone');

/**
 * Pending places do not count. With one confirmed and two pending, a published trip compares 1
 * with 2 and has room; one more confirmation fills it. Exact equality is enough because confirming
 * is refused once the trip is full.
 */
function isFull({ places, isAgreed }: Trip): boolean {
  const taken = [...places.values()].filter(({ status }) => status === 'confirmed');
  return taken.length === (isAgreed ? 1 : CAPACITY);
}

function callOffTrip(world: World): void {
  const { trip } = world;
  if (!trip || trip.isCancelled) return;
  trip.isCancelled = true;
  // The latest title carries the news. The assertion relies on a title having been said or
  // relabelled when the trip began.
  const { told } = world.words.findLast(({ of }) => of === 'trip title')!;
  for (const [rider, place] of trip.places) {
    // Asked before the status changes, because isClient reads that very status.
    if (isClient(world, rider)) told.add(rider);
    place.status = 'gone';
  }
  // Asked and accepted leaders are both told, but only the asked ones are dropped. The company
  // stays as it is.
  for (const [rider, status] of trip.leaders) {
    told.add(rider);
    if (status === 'pending') trip.leaders.delete(rider);
  }
}

function givePlaceBack(world: World, rider: Rider): void {
  // The entry stays with the status 'gone', so giving the place back again would fit but not be
  // allowed.
  world.trip!.places.get(rider)!.status = 'gone';
  world.trip!.company.delete(rider);
  // An agreed trip has lost its client here, and opens to applications from others.
  if (world.trip!.isAgreed) world.trip!.isRecruiting = true;
}

function stopLeading(world: World, rider: Rider): void {
  // The status is read before the entry goes. Only an accepted lead had put the rider into the
  // company.
  if (world.trip!.leaders.get(rider) === 'accepted') world.trip!.company.delete(rider);
  world.trip!.leaders.delete(rider);
}

/** What a block ends between the two. A confirmed place may be paid for, so that it stays. */
export function partFromGuide(world: World, rider: Rider, guide: Rider): void {
  const { trip, request } = world;
  if (trip?.guide === guide) {
    const place = placeOf(world, rider);
    if (place?.status === 'pending') place.status = 'gone';
    // Ends a lead in either status, and changes nothing for a rider who has none.
    stopLeading(world, rider);
  }
  if (request?.client === rider && request.guide === guide) request.status = 'closed';
}

export function leaveTripBehind(world: World, rider: Rider): void {
  const { trip, request } = world;
  world.guides.delete(rider);
  // Only an open request is news to the guide; a closed one ends silently.
  if (request?.client === rider && request.status !== 'closed')
    request.title.told.add(request.guide);
  if (request?.client === rider || request?.guide === rider) world.request = null;
  // The whole set is emptied, so the one who stays loses these words as well.
  for (const { dealt } of world.words) if (dealt.has(rider)) dealt.clear();
  if (!trip) return;
  // Must run while the rider is still in places, since isClient looks there. It may also put the
  // rider into told, which the loop over the words below undoes.
  if (trip.guide === rider || (trip.isAgreed && isClient(world, rider))) callOffTrip(world);
  for (const riders of [trip.company, trip.places, trip.leaders]) riders.delete(rider);
  for (const { told } of world.words) told.delete(rider);
  // With a guide who stays, nothing more ends. A null guide means the trip was left behind
  // earlier, and then each departure checks anew whether it goes on.
  if (trip.guide !== rider && trip.guide !== null) return;
  forget(world, ({ of }) => of === 'trip meeting' || of === 'application');
  // The trip lives on only if company is left and someone's words of kind 'trip' remain; otherwise
  // its last words and the trip itself go.
  if (trip.company.size > 0 && world.words.some(({ of }) => of === 'trip')) {
    Object.assign(trip, { guide: null, isAgreed: true, places: new Map(), leaders: new Map() });
  } else {
    forget(world, ({ of }) => of === 'trip' || of === 'trip title');
    world.trip = null;
  }
}

/**
 * A rider who is no guide gives undefined, which equals neither true nor false, so only a guide in
 * the opposite state fits. Hiding is allowed even while suspended.
 */
const showProfile = (isShown: boolean): Deed => ({
  fits: (world, a) => world.guides.get(a)?.isShown === !isShown,
  may: (world, a) => !isShown || !world.suspended.has(a),
  do: (world, a, _, step) =>
    command(world, a, step, isShown ? 'profile_show' : 'profile_hide', ['profile', world.ids[a]]),
  then: (world, a) => void (world.guides.get(a)!.isShown = isShown),
});

/**
 * Confirming needs a free place and a guide who is not suspended, while declining needs neither. A
 * cancelled trip needs no check, because callOffTrip has left no place pending.
 */
const decide = (decision: 'confirm' | 'decline'): Deed => ({
  fits: (world, _, b) => placeOf(world, b)?.status === 'pending',
  may: (world, a) =>
    isGuide(world, a) &&
    (decision === 'decline' || !(world.suspended.has(a) || isFull(world.trip!))),
  do: (world, a, b, step) =>
    command(world, a, step, 'application_decide', ['application', placeOf(world, b)!.id], {
      decision,
    }),
  then(world, _, b) {
    placeOf(world, b)!.status = decision === 'confirm' ? 'confirmed' : 'gone';
    if (decision === 'confirm') world.trip!.company.add(b);
  },
});

const answerLeading = (decision: 'accept' | 'decline'): Deed => ({
  fits: (world, a) => hasTrip(world) && !isGuide(world, a),
  may: (world, a) =>
    world.trip!.leaders.get(a) === 'pending' && (decision === 'decline' || !world.suspended.has(a)),
  do: (world, a, _, step) =>
    command(world, a, step, 'leader_decide', ['leader', world.trip!.id, world.ids[a]], {
      decision,
    }),
  then(world, a) {
    // The entry disappears instead of being marked, so the guide can ask the same rider again.
    if (decision === 'decline') return stopLeading(world, a);
    world.trip!.leaders.set(a, 'accepted');
    world.trip!.company.add(a);
  },
});

export const TRIP_DEEDS: Deeds = {
  'becomes a guide': {
    fits: (world, a) => !world.guides.has(a),
    may: (world, a) => !world.suspended.has(a),
    // The profile is approved straight in the database before the route is saved. The second
    // command takes its id from step + 1000, so step 5 uses those of 5 and 1005, and they stay
    // apart from other steps while there are fewer than 1000. The route itself keeps
    // world.id(step), which then stores.
    async do(world, a, _, step) {
      const id = world.ids[a];
      await command(world, a, step, 'profile_save_submit', [null, id], PROFILE);
      await world.backend.db.query('select private.guide_approve($1)', [id]);
      await command(world, a, step + 1000, 'program_save', [null, world.id(step)], ROUTE);
    },
    then: (world, a, _, step) => void world.guides.set(a, { route: world.id(step), isShown: true }),
  },
  'hides the profile': showProfile(false),
  'shows the profile': showProfile(true),
  'publishes a trip': {
    fits: (world, a) => !hasTrip(world) && world.guides.has(a),
    may: (world, a) => world.guides.get(a)!.isShown && !world.suspended.has(a),
    async do(world, a, _, step) {
      // The route gets its new title before the trip is saved, matching the 'trip title' words
      // said for the same step.
      await nameRoute(world, a, step);
      const trip = { ...plan(world, a, step), capacity: CAPACITY };
      await command(world, a, step, 'trip_save', [null, world.id(step)], trip);
    },
    then(world, a, _, step) {
      begin(world, world.id(step), a, false);
      say(world, null, 'trip title', step);
      say(world, null, 'trip meeting', step);
    },
  },
  'edits the trip': {
    fits: hasTrip,
    may: (world, a) => isGuide(world, a) && !world.trip!.isCancelled && !world.suspended.has(a),
    // The capacity follows the same rule as isFull, 1 for an agreed trip.
    do: (world, a, _, step) =>
      command(world, a, step, 'trip_save', ['trip', world.trip!.id], {
        ...plan(world, a, step),
        capacity: world.trip!.isAgreed ? 1 : CAPACITY,
      }),
    then(world, _, __, step) {
      // An edit replaces only the meeting words; the route is not renamed, so the title stands.
      forget(world, ({ of }) => of === 'trip meeting');
      say(world, null, 'trip meeting', step);
    },
  },
  'calls the trip off': {
    fits: hasTrip,
    may: (world, a) => isGuide(world, a) && !world.trip!.isCancelled,
    do: (world, a, _, step) => command(world, a, step, 'trip_cancel', ['trip', world.trip!.id]),
    then: callOffTrip,
  },
  'applies for a place': {
    fits: hasTrip,
    may(world, a) {
      const { guide, isCancelled, isRecruiting, leaders } = world.trip!;
      const isOpen = isRecruiting && !isCancelled && !isFull(world.trip!);
      // Even a leader who has only been asked cannot apply. A rider whose place is 'gone' can, and
      // the new application then overwrites the old entry with a new id.
      const isTaken = isClient(world, a) || leaders.has(a) || guide === a;
      const isWelcome = world.seesTrip(a) && !world.isBlocked(guide, a);
      return isOpen && !isTaken && isWelcome && !world.suspended.has(a);
    },
    do: (world, a, _, step) =>
      command(world, a, step, 'apply', ['trip', world.trip!.id], {
        party_size: 1,
        note: `<${step}>`,
      }),
    then(world, a, _, step) {
      world.trip!.places.set(a, { id: world.id(step), status: 'pending' });
      say(world, a, 'application', step);
    },
  },
  'confirms the place of': decide('confirm'),
  'declines the place of': decide('decline'),
  'gives the place back': {
    fits: (world, a) => placeOf(world, a) !== undefined,
    may: isClient,
    do: (world, a, _, step) =>
      command(world, a, step, 'application_cancel', ['application', placeOf(world, a)!.id]),
    then: givePlaceBack,
  },
  'takes the place from': {
    fits: (world, _, b) => isClient(world, b),
    may: isGuide,
    do: (world, a, b, step) =>
      command(world, a, step, 'application_cancel', ['application', placeOf(world, b)!.id]),
    then(world, _, b) {
      givePlaceBack(world, b);
      // givePlaceBack tells nobody. Here the guide took the place, so the rider has to hear of it.
      world.words.findLast(({ of }) => of === 'trip title')!.told.add(b);
    },
  },
  'asks to lead': {
    fits: (world, _, b) => hasTrip(world) && world.guides.has(b),
    may(world, a, b) {
      const { isCancelled, leaders } = world.trip!;
      // Nobody holds a place and a lead at once, and a rider is not asked twice while the first
      // lead stands.
      const isFree = !isClient(world, b) && !leaders.has(b) && world.guides.get(b)!.isShown;
      const isAllowed = isGuide(world, a) && !isCancelled && !world.suspended.has(a);
      return isAllowed && isFree && !world.isBlocked(a, b);
    },
    do: (world, a, b, step) =>
      command(world, a, step, 'leader_invite', ['trip', world.trip!.id], { peer: world.ids[b] }),
    // The rider joins the company only on accepting.
    then: (world, _, b) => void world.trip!.leaders.set(b, 'pending'),
  },
  'agrees to lead': answerLeading('accept'),
  'prefers not to lead': answerLeading('decline'),
  'leads without': {
    fits: (world, _, b) => world.trip?.leaders.has(b) === true,
    may: isGuide,
    // Uses the same action as asking, but names the leader instead of the trip, so that the
    // revision of the leader's row is sent.
    do: (world, a, b, step) =>
      command(world, a, step, 'leader_invite', ['leader', world.trip!.id, world.ids[b]], {
        peer: world.ids[b],
        decision: 'revoke',
      }),
    then(world, _, b) {
      stopLeading(world, b);
      world.words.findLast(({ of }) => of === 'trip title')!.told.add(b);
    },
  },
};
