import { bearingBetween, haversineDistance, type Position } from '@/lib/track/geometry';
import { readPlaces, type SourcePlace } from '@/scripts/buildCities/source';

/** A town that riders know, and how far it may be to say where a track is. */
const TOWN_POPULATION = 10_000;
const TOWN_REACH_M = 30_000;

/** Riders search for the city, also when a suburb lies nearer to the track. */
const CITY_POPULATION = 100_000;

const DIRECTIONS = [
  'к северу',
  'к северо-востоку',
  'к востоку',
  'к юго-востоку',
  'к югу',
  'к юго-западу',
  'к западу',
  'к северо-западу',
];

const towns = readPlaces();

interface Spot {
  latitude: number;
  longitude: number;
  region: string | null;
}

/**
 * "Берёзовский, 5 км к западу · Екатеринбург, 19 км": most tracks have no address, but riders look
 * for them by town. A city that is a region of its own stands beside it anyway.
 */
export function landmark({ latitude, longitude, region }: Spot): { town: string; text: string } {
  const point: Position = { lat: latitude, lng: longitude };
  const distanceTo = ({ lat, lon }: SourcePlace) => haversineDistance({ lat, lng: lon }, point);
  const kilometresTo = (town: SourcePlace) => Math.round(distanceTo(town) / 1000);
  const nearest = (candidates: readonly SourcePlace[]) =>
    candidates.reduce((best, town) => (distanceTo(town) < distanceTo(best) ? town : best));

  const known = nearest(towns.filter(({ population }) => population >= TOWN_POPULATION));
  const town = distanceTo(known) <= TOWN_REACH_M ? known : nearest(towns);
  const octant = Math.round(bearingBetween({ lat: town.lat, lng: town.lon }, point) / 45) % 8;
  const place =
    kilometresTo(town) < 1
      ? town.name
      : `${town.name}, ${kilometresTo(town)} км ${DIRECTIONS[octant]}`;

  const [city] = towns
    .filter((other) => other.population >= CITY_POPULATION && distanceTo(other) <= TOWN_REACH_M)
    .sort((left, right) => right.population - left.population);
  return {
    town: town.name,
    text:
      city && city !== town && city.name !== region
        ? `${place} · ${city.name}, ${kilometresTo(city)} км`
        : place,
  };
}
