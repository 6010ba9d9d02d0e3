/*
 * Checks the trial data for catalogs. The first test publishes races as if planted some days ago,
 * runs the upkeep and reads them back with the app's own reader and validation; the second only
 * looks at the layouts of the trial track.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { getPlaceLayouts } from '@/lib/places/placeLayouts';
import { readCatalog } from '@/lib/catalogs/readCatalog';
import { validateSnapshot } from '@/lib/catalogs/catalogSnapshot';
import type { Race } from '@/lib/races/race';
import { startTestBackend } from '@/test/backend';

import { trialRaces } from './seed/catalogs/trialRaces';
import { TRIAL_TRACK } from './seed/catalogs/trialTrack';

const DAY_MS = 86_400_000;

test('trial races that are all over come again, on the weekends ahead', async () => {
  const backend = await startTestBackend();
  try {
    await backend.db.exec(readFileSync(path.join(__dirname, 'seed/07_renewed_races.sql'), 'utf8'));
    const { rows } = await backend.db.query<{ today: string }>('select current_date::text today');
    // The day comes from the database, whose clock the SQL goes by. Noon keeps the date right even
    // if a change to summer time shifts it by an hour.
    const todayMs = Date.parse(`${rows[0]!.today}T12:00`);
    const dates = ({ events }: { events: readonly Race[] }) =>
      events.map(({ start_date: start, end_date: end, schedule_local: schedule }) => [
        start,
        end,
        schedule,
      ]);
    const readAfter = async (plantedMs: number) => {
      const { events, ...metadata } = trialRaces(plantedMs);
      await backend.db.query('select public.publish_catalog($1, $2, $3)', [
        'races',
        JSON.stringify(metadata),
        JSON.stringify(events),
      ]);
      // Runs each step listed in the table, once per row.
      await backend.db.query('select public.run_upkeep(step) from private.upkeep_steps');
      const { data } = await readCatalog('races', new AbortController().signal);
      return { events: validateSnapshot('races', data).entries as Race[] };
    };

    // 35 days are whole weeks, 36 and 41 are not, yet the races must fall on the same dates as if
    // planted today.
    for (const age of [35, 36, 41, 200]) {
      const renewed = await readAfter(todayMs - age * DAY_MS);
      expect(dates(renewed)).toEqual(dates(trialRaces(todayMs)));
    }
    // After 14 days the races keep their dates, so upkeep does not move them too early.
    const young = trialRaces(todayMs - 14 * DAY_MS);
    expect(dates(await readAfter(todayMs - 14 * DAY_MS))).toEqual(dates(young));
  } finally {
    await backend.close();
  }
});

test('the trial track has both its layouts', () => {
  expect(getPlaceLayouts(TRIAL_TRACK).map(({ name, image }) => [name, image !== null])).toEqual([
    ['Большой круг', true],
    ['Малый круг', true],
  ]);
});
