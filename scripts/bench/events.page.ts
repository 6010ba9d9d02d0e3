import { openApp } from '@/e2e/openApp';

import { manyOutings, OUTINGS } from './events';
import { report, rounded } from './report';
import { scroll } from './scroll';

/* The events tab with 2,000 outings of the whole country: how soon it stands, and how it scrolls. */

async function main(): Promise<void> {
  const { backend, riderId, page, close } = await openApp();
  try {
    const outings = manyOutings(Date.now()).map((outing) => ({
      ...outing,
      author_id: riderId,
      terrain: 'Лес',
    }));
    await backend.db.query(
      `insert into public.social_events (id, author_id, kind, audience, title, region, city,
         meeting_area, public_lat, public_lng, starts_at, duration_minutes, timezone, discipline,
         experiences, pace, terrain)
       select id, author_id, kind, audience, title, region, city, meeting_area, public_lat,
         public_lng, starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain
       from jsonb_populate_recordset(null::public.social_events, $1::jsonb)`,
      [JSON.stringify(outings)],
    );
    await page.goto(backend.url);
    await page.getByLabel('Искать события по всей России').click();
    await page.getByText(`${OUTINGS} событий`).waitFor();
    const start = performance.now();
    await page.reload();
    await page.getByText(`${OUTINGS} событий`).waitFor();
    const readyMs = performance.now() - start;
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
