/*
 * Turns a centre and a radius into GeoJSON that a map can draw. The corners are computed on a
 * sphere and closed to a ring, which is then cut wherever it jumps over the 180th meridian. The
 * outline comes back for each valid input, but the fill and the bounds only if the ring stayed
 * whole and holds no pole.
 */
import type { Feature, LineString, Polygon, Position } from 'geojson';

import { isRideRadiusKm } from '@/lib/geo/discoveryRadius';
import { isOnEarth, type GeoPoint, type MapBounds } from '@/lib/geo/coordinate';

const EARTH_RADIUS_KM = 6371.0088;
const CORNERS = 256;

interface RadiusGeometry {
  lines: Feature<LineString>[];
  /** These two are null for a circle around a pole or across the 180th meridian. */
  fill: Feature<Polygon> | null;
  bounds: MapBounds | null;
}

function feature<Shape extends LineString | Polygon>(geometry: Shape): Feature<Shape> {
  return { type: 'Feature', properties: {}, geometry };
}

/** Cuts a ring at the 180th meridian, where a straight line would run around the whole map. */
function cutAtAntimeridian(ring: Position[]): Position[][] {
  const lines: Position[][] = [];
  let line: Position[] = [];
  let previous: Position | undefined;
  for (const [lon = 0, lat = 0] of ring) {
    // The first point has none before it and is compared with itself, so it never cuts.
    const [lonBefore = lon, latBefore = lat] = previous ?? [];
    if (Math.abs(lon - lonBefore) > 180) {
      // From 179 to -179 the edge is 180 and the next point counts as 181, so the share is (180 -
      // 179) / (181 - 179) = 0.5. The line ends there at 180, and the next begins at -180 on the
      // same latitude.
      const edge = lonBefore > 0 ? 180 : -180;
      const share = (edge - lonBefore) / (lon + 2 * edge - lonBefore);
      const latAtEdge = latBefore + (lat - latBefore) * share;
      line.push([edge, latAtEdge]);
      lines.push(line);
      line = [[-edge, latAtEdge]];
    }
    line.push([lon, lat]);
    previous = [lon, lat];
  }
  lines.push(line);
  return lines;
}

/** The true circle of a radius on the globe, as the map draws it. */
export function searchRadiusGeometry(center: GeoPoint, radiusKm: number): RadiusGeometry | null {
  if (!isRideRadiusKm(radiusKm) || !isOnEarth(center)) return null;

  const { latitude, longitude } = center;
  const lat = (latitude * Math.PI) / 180;
  const angle = radiusKm / EARTH_RADIUS_KM;
  const ring = Array.from({ length: CORNERS }, (_, corner): Position => {
    const bearing = (corner / CORNERS) * 2 * Math.PI;
    const sine =
      Math.sin(lat) * Math.cos(angle) + Math.cos(lat) * Math.sin(angle) * Math.cos(bearing);
    // Rounding can push the sine slightly past 1, and asin would then return NaN.
    const cornerLat = Math.asin(Math.min(1, Math.max(-1, sine)));
    const turn = Math.atan2(
      Math.sin(bearing) * Math.sin(angle) * Math.cos(lat),
      Math.cos(angle) - Math.sin(lat) * Math.sin(cornerLat),
    );
    // Wraps the longitude into -180 to 180: 180.9 + 540 is 720.9, the remainder 0.9, the result
    // -179.1.
    return [((longitude + (turn * 180) / Math.PI + 540) % 360) - 180, (cornerLat * 180) / Math.PI];
  });
  // GeoJSON wants a polygon's ring to end on its first position.
  ring.push([...(ring[0] as Position)]);

  const lines = cutAtAntimeridian(ring);
  // The last condition keeps the circle short of both poles; around a pole, the smallest and
  // largest corners would not bound the area.
  const isPlain = lines.length === 1 && angle < Math.PI / 2 && Math.abs(lat) + angle < Math.PI / 2;
  const lons = ring.map(([lon = 0]) => lon);
  const lats = ring.map(([, ringLat = 0]) => ringLat);
  return {
    lines: lines.map((coordinates) => feature({ type: 'LineString', coordinates })),
    fill: isPlain ? feature({ type: 'Polygon', coordinates: [ring] }) : null,
    bounds: isPlain
      ? { ne: [Math.max(...lons), Math.max(...lats)], sw: [Math.min(...lons), Math.min(...lats)] }
      : null,
  };
}
