import { isOnEarth, type Coordinate, type MapBounds } from '@/lib/geo/coordinate';

/** Below this zoom a map is of no use on the trail. */
export const OFFLINE_MIN_ZOOM = 10;

const KM_PER_DEGREE = 111.32;
const MOST_KM = 50;
const MOST_TILES = 10_000;
/** Web maps end there. */
const MOST_LATITUDE = 85;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

const column = (longitude: number, tiles: number) => Math.floor(((longitude + 180) / 360) * tiles);

const row = (latitude: number, tiles: number) =>
  Math.floor(((1 - Math.asinh(Math.tan(radians(latitude))) / Math.PI) / 2) * tiles);

function countTiles({ ne, sw }: MapBounds, maxZoom: number): number {
  let count = 0;
  for (let zoom = OFFLINE_MIN_ZOOM; zoom <= maxZoom; zoom += 1) {
    const tiles = 2 ** zoom;
    const columns = column(ne[0], tiles) - column(sw[0], tiles) + 1;
    count += columns * (row(sw[1], tiles) - row(ne[1], tiles) + 1);
  }
  return count;
}

/** How large an area is; null for one that can't be stored, such as across the antimeridian. */
export function regionMetrics(bounds: MapBounds | null, maxZoom: number) {
  if (!bounds) return null;
  const [[east, north], [west, south]] = [bounds.ne, bounds.sw];
  const isSound =
    west >= -180 &&
    east <= 180 &&
    south >= -MOST_LATITUDE &&
    north <= MOST_LATITUDE &&
    east > west &&
    north > south;
  if (!isSound) return null;
  const widthKm = (east - west) * KM_PER_DEGREE * Math.cos(radians((north + south) / 2));
  const heightKm = (north - south) * KM_PER_DEGREE;
  const tooLarge =
    widthKm > MOST_KM || heightKm > MOST_KM || countTiles(bounds, maxZoom) > MOST_TILES;
  return { widthKm, heightKm, tooLarge };
}

export function regionDimensions(bounds: MapBounds | null): string {
  const metrics = regionMetrics(bounds, OFFLINE_MIN_ZOOM);
  if (!metrics) return 'Границы не определены';
  return `${metrics.widthKm.toFixed(1)} × ${metrics.heightKm.toFixed(1)} км`;
}

/** Text within text is opened, too; what can't be read is nothing. */
export function openJson(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return openJson(JSON.parse(value));
  } catch {
    return null;
  }
}

type Corners = readonly unknown[];

/** The map's store gives bounds back in the form of the moment. */
function cornersOf(bounds: unknown): Corners {
  if (Array.isArray(bounds)) {
    return bounds.length === 4 ? [bounds.slice(0, 2), bounds.slice(2)] : (bounds as Corners);
  }
  const { ne, sw, features } = (bounds ?? {}) as Record<string, unknown>;
  if (!Array.isArray(features)) return [ne, sw];
  return features.map(
    (feature: { geometry?: { coordinates?: unknown } } | null) => feature?.geometry?.coordinates,
  );
}

function parseCorner(value: unknown): Coordinate | null {
  if (!Array.isArray(value)) return null;
  const [longitude, latitude] = value as number[];
  if (longitude === undefined || latitude === undefined) return null;
  return isOnEarth({ longitude, latitude }) ? [longitude, latitude] : null;
}

/** Null unless they are the corners of an area. */
export function parseBounds(value: unknown): MapBounds | null {
  const corners = cornersOf(openJson(value));
  const [ne, sw] = corners.map(parseCorner);
  if (corners.length !== 2 || !ne || !sw) return null;
  return sw[0] <= ne[0] && sw[1] <= ne[1] ? { ne, sw } : null;
}
