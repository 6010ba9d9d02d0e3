import { OUTSIDE_SITES } from '@/lib/config/settings';
import { getRaceLocations } from '@/lib/reference/raceTowns';
import type { RaceLocality, RacePin } from '@/lib/reference/referenceRecords';
import { localityKey } from '@/lib/reference/validateReference';

import type { Race, RaceCoordinates } from './race';
import { cachedRaceLocality } from './raceGeocoder';

/** A pin holds only while the announcement is the one that it was taken from. */
function pinOf(race: Race): RaceCoordinates | null {
  const pin = getRaceLocations().find(
    (location): location is RacePin =>
      location.kind === 'pin' &&
      location.raceId === race.id &&
      race.source_urls.includes(location.source_url) &&
      race.source_hashes[location.source_url] === location.source_hash,
  );
  if (!pin) return null;
  const { latitude, longitude, source_url } = pin;
  return { latitude, longitude, precision: 'published_pin', source_url };
}

function townOf({ city, region, country_code: country }: Race): RaceCoordinates | null {
  // The list has towns of Russia only, and some have namesakes abroad.
  const key = country === 'RU' && localityKey(city, region);
  const town = getRaceLocations().find(
    (location): location is RaceLocality =>
      location.kind === 'locality' && localityKey(location.city, location.region) === key,
  );
  if (town) return town.coordinates;
  return city && region ? cachedRaceLocality(city, region, country) : null;
}

/** The race with the best point that is known for it, or itself; asks nobody. */
export function withRaceLocation(race: Race): Race {
  const coordinates = race.coordinates ?? pinOf(race) ?? townOf(race);
  return coordinates && coordinates !== race.coordinates ? { ...race, coordinates } : race;
}

/** The race's place on an outside map: its point, or a search for its names. */
export function raceMapUrl(race: Race): string {
  const { coordinates, city, place, region, country_code: country } = withRaceLocation(race);
  const query = coordinates
    ? `${coordinates.latitude},${coordinates.longitude}`
    : [city || place, region, country === 'BY' ? 'Беларусь' : 'Россия'].filter(Boolean).join(', ');
  return `${OUTSIDE_SITES.googleMaps}/maps/search/?api=1&query=${encodeURIComponent(query)}`;
}
