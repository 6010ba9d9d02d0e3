import { bearingBetween, haversineDistance } from '@/lib/track/geometry';
import { readPlaces, type SourcePlace } from '@/scripts/buildCities/source';

/** A town that riders know, and how far it may be to say where a track is. */
const TOWN_POPULATION = 10_000;
const TOWN_REACH_M = 30_000;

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

/** "Истра, 4 км к северу": most tracks have no address, but riders look for them by town. */
export function landmark(point: { latitude: number; longitude: number }): {
  town: string;
  text: string;
} {
  const track = { lat: point.latitude, lng: point.longitude };
  const distanceTo = ({ lat, lon }: SourcePlace) => haversineDistance({ lat, lng: lon }, track);
  const nearest = (candidates: SourcePlace[]) =>
    candidates.reduce((best, town) => (distanceTo(town) < distanceTo(best) ? town : best));

  const known = nearest(towns.filter(({ population }) => population >= TOWN_POPULATION));
  const town = distanceTo(known) <= TOWN_REACH_M ? known : nearest(towns);
  const kilometres = Math.round(distanceTo(town) / 1000);
  const octant = Math.round(bearingBetween({ lat: town.lat, lng: town.lon }, track) / 45) % 8;
  return {
    town: town.name,
    text: kilometres < 1 ? town.name : `${town.name}, ${kilometres} км ${DIRECTIONS[octant]}`,
  };
}
