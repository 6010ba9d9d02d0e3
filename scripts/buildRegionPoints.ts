import { readPlaces, readRegions, type SourcePlace } from './buildCities/source';

/*
 * Prints the rows of `private.region_points`, by which the server names the region of a ride:
 *
 *     npx tsx scripts/buildRegionPoints
 *
 * Of all towns only those are kept without which another one would be given to a wrong region. New
 * rows come into a new migration.
 */

type Spot = Pick<SourcePlace, 'lat' | 'lon' | 'region'>;

function squaredDistance(a: Spot, b: Spot): number {
  const east = (a.lon - b.lon) * Math.cos((a.lat * Math.PI) / 180);
  return east ** 2 + (a.lat - b.lat) ** 2;
}

function nearest(spots: readonly Spot[], place: Spot): Spot | undefined {
  let found: Spot | undefined;
  let least = Infinity;
  for (const spot of spots) {
    const distance = squaredDistance(place, spot);
    if (distance < least) [found, least] = [spot, distance];
  }
  return found;
}

function fewestSpots(places: readonly Spot[]): Spot[] {
  const spots: Spot[] = [];
  for (;;) {
    const before = spots.length;
    for (const place of places) {
      if (nearest(spots, place)?.region !== place.region) spots.push(place);
    }
    if (spots.length === before) return spots;
  }
}

const spots = fewestSpots(
  readPlaces().map(({ region, lat, lon }) => ({
    region,
    lat: Number(lat.toFixed(2)),
    lon: Number(lon.toFixed(2)),
  })),
);
const rows = readRegions().flatMap(({ code, name }) => {
  const places = spots.filter(({ region }) => region === code);
  if (places.length === 0) return [];
  return `  ('${name.replaceAll("'", "''")}', '${places.map(({ lat, lon }) => `${lat},${lon}`).join(' ')}')`;
});
console.log(`${rows.join(',\n')};`);
