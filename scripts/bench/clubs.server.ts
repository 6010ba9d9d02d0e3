/*
 * Fills a fresh backend with riders and clubs by plain SQL, then times the calls behind the club
 * screens as one rider. The riders have to be inserted before the clubs, because memberships are
 * made from the numbered table that the first script leaves behind.
 */
import { startBackend } from '@/backend/server';

import { timeCalls } from './calls';
import { report } from './report';

/* How long riders wait for lists of clubs when there are many, through the local backend. */

const RIDERS = 5000;
const CLUBS = 1000;

/**
 * The temporary table fixes a number for each profile, which the second script and the query below
 * both use. It lives as long as the database session, so all three have to share one.
 */
const PEOPLE = `
  insert into auth.users (id, phone, phone_confirmed_at)
    select gen_random_uuid(), '7901' || lpad(n::text, 7, '0'), now() from generate_series(1, ${RIDERS}) n;
  update public.profiles set name = 'Райдер', onboarding_completed = true;
  create temporary table riders as select id, row_number() over () as number from public.profiles;`;

/** Small clubs and large ones, in ten towns; every rider belongs to some. */
const COMPANIES = `
  insert into private.clubs (id, name, city, location, discipline, admission)
    select gen_random_uuid(), 'Клуб лесных дорог ' || n, 'Город ' || n % 10,
      jsonb_build_object('city', 'Город ' || n % 10, 'region', 'Область', 'country', 'Россия'),
      (array['enduro', 'mx', 'both'])[n % 3 + 1], 'request'
    from generate_series(1, ${CLUBS}) n;
  insert into private.club_members (club_id, profile_id, role)
    select c.id, r.id, case r.number when c.number then 'owner' else 'member' end
    from (select id, row_number() over () as number from private.clubs) c
    join riders r on r.number between c.number and c.number + c.number % 40;
  analyze;`;

async function main(): Promise<void> {
  const backend = await startBackend({});
  try {
    await backend.db.exec(PEOPLE);
    await backend.db.exec(COMPANIES);
    // Rider 500 is in 21 clubs, numbers 470 to 479 and 490 to 500, so there is something to list
    // and a club to open.
    const { rows } = await backend.db.query<{ id: string; club: string; riders: string[] }>(
      `select r.id, (select club_id from private.club_members m where m.profile_id = r.id limit 1) as club,
         (select json_agg(id) from riders where number <= 30) as riders
       from riders r where number = 500`,
    );
    const { id, club, riders } = rows[0]!;
    const list = { p_query: '', p_mine: false, p_place: null, p_discipline: '', p_offset: 0 };
    const place = { city: 'Город 7', region: 'Область', country: 'Россия' };
    // The offset of 970 leaves the last 30 of 1000 clubs. "дорог 77" occurs in eleven names, 77
    // and 770 to 779, and "Город 7" is the town of 100 clubs.
    const figures = await timeCalls(backend, id, [
      ['first page', 'club_directory_v2', list],
      ['last page', 'club_directory_v2', { ...list, p_offset: CLUBS - 30 }],
      ['by name', 'club_directory_v2', { ...list, p_query: 'дорог 77' }],
      ['of one town', 'club_directory_v2', { ...list, p_place: place }],
      ['own clubs', 'club_directory_v2', { ...list, p_mine: true }],
      ['page of a club', 'club_snapshot', { p_id: club }],
      ['badges of 30 riders', 'club_badges', { p_profiles: riders }],
    ]);
    report(`${CLUBS} clubs with ${RIDERS} riders`, figures);
  } finally {
    await backend.close();
  }
}

void main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
