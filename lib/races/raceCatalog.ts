import builtIn from '@/assets/races/races.json';

import { parseRaceDataset } from './parseRaceDataset';
import type { Race, RaceDataset } from './race';
import { withRaceLocation } from './raceLocations';

/*
 * The races in force. A change brings a new list and never touches the old one. Components read it
 * through `useCatalogs`, so that they follow a change: `useCatalogs(() => RACES)`.
 */

/** As it was published. */
export let RACE_DATASET: RaceDataset = parseRaceDataset(builtIn);

/** With all points that are known by now. */
export let RACES: readonly Race[] = RACE_DATASET.events.map(withRaceLocation);

/** Takes over points that were found since; whoever calls it announces the change. */
export function refreshRaceLocations(): void {
  RACES = RACE_DATASET.events.map(withRaceLocation);
}

/** Takes the place of the whole calendar, or fails and leaves all as it was. */
export function replaceRaceCatalog(dataset: unknown): void {
  RACE_DATASET = parseRaceDataset(dataset);
  refreshRaceLocations();
}

export function getRace(id: string): Race | undefined {
  return RACES.find((race) => race.id === id);
}
