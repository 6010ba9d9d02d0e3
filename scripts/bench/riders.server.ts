/*
 * Fills a backend with 10,000 riders and times calls for the rider directory and for the names of
 * friends, all on behalf of rider 1. The setup numbers the riders, and towns, regions, names and
 * friendships follow from that number, so it is known beforehand how much each call has to find.
 */
import { startBackend } from '@/backend/server';

import { timeCalls } from './calls';
import { report } from './report';

/* How long riders wait for lists of riders when there are many, through the local backend. */

const RIDERS = 10_000;
/**
 * Riders 2 to 201 become friends of rider 1.
 */
const FRIENDS = 200;

/** Names without vowels make no words, so that none is refused. */
const PEOPLE = `
  insert into auth.users (id, phone, phone_confirmed_at)
    select gen_random_uuid(), '7901' || lpad(n::text, 7, '0'), now() from generate_series(1, ${RIDERS}) n;
  create temporary table riders as select id, row_number() over () as number from public.profiles;
  update public.profiles p set name = 'Иван ' || translate((number * 7919 % ${RIDERS})::text, '0123456789', 'бвгджзклмн'), city = 'Город ' || number % 100,
      start_number = number % 1000, onboarding_completed = true
    from riders r where r.id = p.id;
  insert into public.social_preferences (profile_id, profile_region, experience, disciplines)
    select id, 'Область ' || number % 20, 'beginner', '{enduro}' from riders;
  insert into public.motorcycles (profile_id, brand, model, is_primary)
    select id, 'KTM', '300 EXC', true from riders;
  insert into public.friendships (user_low, user_high, requester_id, status)
    select least(r.id, me.id), greatest(r.id, me.id), me.id, 'accepted'
    from riders r join riders me on me.number = 1 where r.number between 2 and ${FRIENDS} + 1;
  analyze;`;

async function main(): Promise<void> {
  const backend = await startBackend({});
  try {
    // Names spell number * 7919 % 10,000 with a consonant for each digit, so rider 1 gets 7919 as
    // "лнвн". As 7919 shares no factor with 10,000, no two of the 10,000 numbers give the same
    // name.
    await backend.db.exec(PEOPLE);
    // The temporary table of the setup is visible only on the connection that created it, so this
    // query has to use the same one.
    const { rows } = await backend.db.query<{ id: string; friends: string[] }>(
      `select (select id from riders where number = 1) as id,
         (select json_agg(id) from riders where number between 2 and 101) as friends`,
    );
    const { id, friends } = rows[0]!;
    const page = {
      p_search: '',
      p_region: '',
      p_discipline: '',
      p_experience: '',
      p_offset: 0,
      p_limit: 30,
    };
    const directory = 'rider_directory_v2';
    // Every twentieth rider belongs to region 7, which makes 500, so offset 480 leaves a last page
    // of 20. The search "ккк" stands for the digits 666, which 19 of the 10,000 names contain.
    const figures = await timeCalls(backend, id, [
      ['first page', directory, page],
      ['last page', directory, { ...page, p_offset: RIDERS - 30 }],
      ['first page of a region', directory, { ...page, p_region: 'Область 7' }],
      ['last page of a region', directory, { ...page, p_region: 'Область 7', p_offset: 480 }],
      ['by a rare name', directory, { ...page, p_search: 'ккк' }],
      ['names of 100 friends', 'rider_names', { p_ids: friends }],
    ]);
    report(`${RIDERS} riders`, figures);
  } finally {
    await backend.close();
  }
}

void main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
