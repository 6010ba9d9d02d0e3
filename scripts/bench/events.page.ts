/*
 * Stores the generated outings under the signed-in rider, adds twenty people who go to them, and
 * looks at the result in the browser. It times a reload of the events tab until the full count is
 * shown, then the attendance call straight at the backend, and last the frames while scrolling.
 * The outings have to be stored before the company, whose rows are derived from them.
 */
import { openApp } from '@/e2e/openApp';

import { timeCalls } from './calls';
import { manyOutings, OUTINGS } from './events';
import { report, rounded } from './report';
import { scroll } from './scroll';

/* The events tab with 2,000 outings of the whole country: how soon it stands, and how it scrolls. */

/** Twenty riders go to each, half of them friends. */
const COMPANY = `
  insert into auth.users (id, phone, phone_confirmed_at)
    select gen_random_uuid(), '7901' || lpad(n::text, 7, '0'), now() from generate_series(1, 20) n;
  update public.profiles set onboarding_completed = true;
  insert into public.social_participations (event_id, profile_id, status, public_going)
    select e.id, p.id, 'going', true from public.social_events e join public.profiles p on p.id <> e.author_id;
  insert into public.friendships (user_low, user_high, requester_id, status)
    select least(p.id, e.author_id), greatest(p.id, e.author_id), p.id, 'accepted'
    from (select distinct author_id from public.social_events) e
    join (select id from public.profiles order by id limit 10) p on p.id <> e.author_id;
  analyze;`;

async function main(): Promise<void> {
  const { backend, riderId, page, close } = await openApp();
  try {
    const outings = manyOutings(Date.now()).map((outing) => ({
      ...outing,
      author_id: riderId,
      terrain: 'Лес',
    }));
    // All outings travel as one JSON parameter, which Postgres turns into typed rows. Naming the
    // columns leaves the others to their defaults.
    await backend.db.query(
      `insert into public.social_events (id, author_id, kind, audience, title, region, city,
         meeting_area, public_lat, public_lng, starts_at, duration_minutes, timezone, discipline,
         experiences, pace, terrain)
       select id, author_id, kind, audience, title, region, city, meeting_area, public_lat,
         public_lng, starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain
       from jsonb_populate_recordset(null::public.social_events, $1::jsonb)`,
      [JSON.stringify(outings)],
    );
    await backend.db.exec(COMPANY);
    await page.goto(backend.url);
    await page.getByLabel('Искать события по всей России').click();
    await page.getByText(`${OUTINGS} событий`).waitFor();
    // The button isn't pressed again after the reload, so the search over the whole country has to
    // outlast it; otherwise the count wouldn't appear and the wait would fail.
    const start = performance.now();
    await page.reload();
    await page.getByText(`${OUTINGS} событий`).waitFor();
    const readyMs = performance.now() - start;
    // Asks about the first 200 outings in a single call.
    const targets = outings.slice(0, 200).map(({ id }) => ({ kind: 'event', id }));
    const attendance = ['of 200 outings', 'calendar_attendance', { p_targets: targets }] as const;
    report('Who goes, through the local backend', await timeCalls(backend, riderId, [attendance]));
    // Sorted, so that indexes 300 and 570 give the median and the 95 % mark of 600 frames.
    const frames = (await scroll(page)).sort((a, b) => a - b);
    report(`The events tab with ${OUTINGS} outings in the browser`, [
      { step: 'Visit: all outings', ms: rounded(readyMs) },
      { step: 'Scrolling: median frame', ms: rounded(frames[300]!) },
      { step: 'Scrolling: 95 % of frames within', ms: rounded(frames[570]!) },
    ]);
  } finally {
    await close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});
