/*
 * Adds riders numbered from 101 on, then their friendships, requests, blocks and privacy settings.
 * The riders have to come first, because the later inserts silently leave out anyone without a
 * profile. Both steps run in the transaction they are given.
 */
import type { Transaction } from '@electric-sql/pglite';

import {
  CHARACTERS,
  DEMO_BLOCKS,
  DEMO_FRIENDS,
  DEMO_REQUESTS,
  OTHER_FRIENDS,
  PRIVACY,
} from './people/characters';
import { createCrowd } from './people/crowd';
import { drawHelmet } from './people/helmet';
import { createChance } from './rides/chance';

/* More riders than one page can show, and how they stand to the demo rider. */

const DEMO = 1;
const FIRST = 101;

/**
 * Number 101 becomes an id that ends in 000000000101. Rides and listings build their riders' ids
 * in the same form, so it can't change here alone.
 */
const idOf = (number: number) => `5eed0000-0000-4000-8000-${String(number).padStart(12, '0')}`;

async function addRiders(tx: Transaction): Promise<void> {
  // One chance serves the whole list: the crowd draws first, then each rider in turn for the
  // helmet and the days. One more draw anywhere changes what comes after it.
  const chance = createChance(10);
  // The characters stand before the crowd, so their numbers start at 101 however large the crowd
  // is. A rider without a motorcycle has no brand; JSON leaves the undefined field out, it arrives
  // as null, and no motorcycle is inserted. A draw of 0.5 gives 353 days.
  const riders = [...CHARACTERS, ...createCrowd(chance)].map((rider, index) => ({
    id: idOf(FIRST + index),
    phone: `7999000${String(FIRST + index).padStart(4, '0')}`,
    name: rider.name,
    start_number: rider.startNumber,
    avatar: chance() < 0.6 ? drawHelmet(chance) : null,
    city: rider.place[0],
    region: rider.place[1],
    experience: rider.experience,
    disciplines: rider.disciplines,
    pace: rider.pace,
    bio: rider.bio,
    brand: rider.motorcycle?.[0],
    model: rider.motorcycle?.[1],
    cc: rider.motorcycle?.[2],
    days: Math.floor(chance() * 700) + 3,
  }));
  // The statements below run through exec, which takes no parameters, so the riders wait in a
  // table that lasts until the transaction ends.
  await tx.query(
    `create temporary table newcomers on commit drop as
     select * from jsonb_to_recordset($1) as r (
       id uuid, phone text, name text, start_number text, avatar text, city text, region text,
       experience text, disciplines text[], pace text, bio text, brand text, model text, cc integer,
       days integer)`,
    [JSON.stringify(riders)],
  );
  // A phone number that is already taken adds no user, and the delete then drops that newcomer
  // before anything else is written. Profiles are updated and not inserted, so this relies on a
  // profile being there once its user is. A discipline other than mx becomes 'Эндуро'.
  await tx.exec(`
    insert into auth.users (id, phone, phone_confirmed_at, created_at)
      select id, phone, now(), now() - days * interval '1 day' from newcomers
      on conflict (phone) do nothing;
    -- Whoever signed in with such a number before keeps what is there.
    delete from newcomers n where not exists (select from auth.users u where u.id = n.id);

    update public.profiles p set
        name = n.name, start_number = n.start_number, avatar_url = n.avatar, city = n.city, bio = n.bio,
        preferred_pace = n.pace, onboarding_completed = true, created_at = now() - n.days * interval '1 day',
        interests = array(select case d when 'mx' then 'MX' else 'Эндуро' end from unnest(n.disciplines) d)
      from newcomers n where p.id = n.id;
    insert into public.social_preferences (profile_id, city, region, profile_region, experience, disciplines)
      select id, city, region, region, experience, disciplines from newcomers;
    insert into public.motorcycles (profile_id, brand, model, engine_cc, is_primary)
      select id, brand, model, cc, true from newcomers where brand is not null;
  `);
}

/** Riders who aren't there, since somebody had their number before, are left out. */
async function connectRiders(tx: Transaction): Promise<void> {
  // The first of each pair is the one who asked. The index runs on through all four groups and
  // sets the age, so later entries are older: index 2 lies 62 hours back.
  const friendships = [
    ...DEMO_FRIENDS.map((friend) => [friend, DEMO, 'accepted'] as const),
    ...DEMO_REQUESTS.incoming.map((rider) => [rider, DEMO, 'pending'] as const),
    ...DEMO_REQUESTS.outgoing.map((rider) => [DEMO, rider, 'pending'] as const),
    ...OTHER_FRIENDS.map(([one, other]) => [one, other, 'accepted'] as const),
  ].map(([from, to, status], index) => ({ from: idOf(from), to: idOf(to), status, index }));
  // The smaller id goes first whoever asked, so a pair has one form and its direction is kept in
  // requester_id alone. The count of 2 requires both profiles.
  await tx.query(
    `insert into public.friendships (user_low, user_high, requester_id, status, created_at)
     select least("from", "to"), greatest("from", "to"), "from", status, now() - index * interval '31 hours'
     from jsonb_to_recordset($1) as f ("from" uuid, "to" uuid, status text, index integer)
     where (select count(*) from public.profiles where id in ("from", "to")) = 2
     on conflict do nothing`,
    [JSON.stringify(friendships)],
  );
  await tx.query(
    `select private.tell_of_friendship($1, 'friend_request', requester_id, 'Хочет дружить')
     from public.friendships where status = 'pending' and $1 in (user_low, user_high)
     order by created_at`,
    [idOf(DEMO)],
  );
  // One block in each direction: the demo rider blocks someone, and is blocked by someone else.
  const blocks = [
    { blocker: idOf(DEMO), blocked: idOf(DEMO_BLOCKS.blocks) },
    { blocker: idOf(DEMO_BLOCKS.isBlockedBy), blocked: idOf(DEMO) },
  ];
  await tx.query(
    `insert into public.rider_blocks (blocker_id, blocked_id)
     select blocker, blocked from jsonb_to_recordset($1) as b (blocker uuid, blocked uuid)
     where (select count(*) from public.profiles where id in (blocker, blocked)) = 2
     on conflict do nothing`,
    [JSON.stringify(blocks)],
  );
  const privacy = PRIVACY.map(([rider, activity, rides, plans]) => ({
    profile_id: idOf(rider),
    activity,
    rides,
    plans,
  }));
  // The record type of the table shapes the rows, so their columns come in the table's order and
  // p.* fits the insert. The join leaves out riders without a profile.
  await tx.query(
    `insert into private.activity_privacy
     select p.* from jsonb_populate_recordset(null::private.activity_privacy, $1) p
     join public.profiles on id = profile_id
     on conflict do nothing`,
    [JSON.stringify(privacy)],
  );
}

export async function seed(tx: Transaction): Promise<void> {
  // Has to finish before the riders are connected, which looks up their profiles.
  await addRiders(tx);
  await connectRiders(tx);
}
