import type { GeoPoint } from '@/lib/geo/coordinate';

import { searchCities, type CityReader } from './cityIndex';
import type { CityRecord } from './cityRecord';
import { distanceKm, rankResults } from './ranking';

/*
 * Names points and finds towns with the town database alone: without a network, and in browsers,
 * which have no geocoder.
 */

/** What a geocoder knows of a point; null where it knows nothing. */
export interface Address {
  city: string | null;
  region: string | null;
  country: string | null;
}

/** A point farther from any town than this belongs to a region only. */
const TOWN_REACH_KM = 50;

/** Towns nearest in degrees, of which the exact distance decides. The last place is far at sea. */
const NEIGHBOURS = `
  SELECT c.payload, r.payload AS region_payload FROM (
    SELECT *, abs(json_extract(payload, '$.coordinate[1]') - ?1) AS dy,
      abs(json_extract(payload, '$.coordinate[0]') - ?2) AS dx
    FROM cities WHERE id > 0
  ) c JOIN cities r ON r.id = c.region_id
  WHERE dy < 5
  ORDER BY dy * dy + min(dx, 360 - dx) * min(dx, 360 - dx) * ?3
  LIMIT 60`;

/**
 * Towns are stored as points, yet Moscow is 50 km wide. Within a town's reach the value is
 * negative, nearest to -1 in its middle; outside, it is the distance to the town's edge.
 */
function distanceToTown(distance: number, population: number): number {
  const radius = 0.0075 * Math.sqrt(population);
  return distance < radius ? distance / radius - 1 : distance - radius;
}

export async function nearestTown(database: CityReader, point: GeoPoint): Promise<Address | null> {
  const { latitude, longitude } = point;
  const narrowing = Math.cos((latitude * Math.PI) / 180) ** 2;
  const rows = await database.getAllAsync<{ payload: string; region_payload: string }>(NEIGHBOURS, [
    latitude,
    longitude,
    narrowing,
  ]);
  const [nearest] = rows
    .map((row) => {
      const town: CityRecord = JSON.parse(row.payload);
      const distance = distanceKm([longitude, latitude], town.coordinate);
      return { ...row, town, distance: distanceToTown(distance, town.population) };
    })
    .sort((a, b) => a.distance - b.distance);
  if (!nearest) return null;
  const { geo }: CityRecord = JSON.parse(nearest.region_payload);
  return {
    city: nearest.distance <= TOWN_REACH_KM ? nearest.town.title : null,
    region: geo.region,
    country: geo.country,
  };
}

export async function findTown(database: CityReader, name: string): Promise<GeoPoint | null> {
  const [best] = rankResults(await searchCities(database, name), name, 'cities');
  if (!best?.coordinate) return null;
  const [longitude, latitude] = best.coordinate;
  return { latitude, longitude };
}
