import type { Race } from '@/lib/races/race';
import { RACES, refreshRaceLocations } from '@/lib/races/raceCatalog';
import { findRaceLocality } from '@/lib/races/raceGeocoder';
import { localToday } from '@/lib/time/calendar';

const MOST_LOOKUPS = 3;

let running: Promise<void> | null = null;
let again = false;

async function place({ city, region, country_code: country }: Race, onFound: () => void) {
  if (!city || !region || !(await findRaceLocality(city, region, country))) return;
  refreshRaceLocations();
  onFound();
}

async function placeAll(onFound: () => void): Promise<void> {
  const today = localToday();
  const waiting = RACES.filter(
    (race) => !race.coordinates && race.end_date >= today && race.status !== 'cancelled',
  );
  const work = async () => {
    for (let race = waiting.shift(); race; race = waiting.shift()) {
      // One town that can't be found must not keep the others off the map.
      await place(race, onFound).catch(() => undefined);
    }
  };
  await Promise.all(Array.from({ length: MOST_LOOKUPS }, work));
}

/**
 * Looks up the towns of coming races that have no point yet. Calls during a run lead to one more
 * look at the races, and wait for it too.
 */
export function resolveUpcomingRaceLocations(onFound: () => void): Promise<void> {
  again = true;
  running ??= (async () => {
    while (again) {
      again = false;
      await placeAll(onFound);
    }
    running = null;
  })();
  return running;
}
