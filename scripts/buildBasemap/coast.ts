import { joinStretches } from './lines';
import type { Position } from './polyline';

/** Where the detailed data was cut off: such an edge of the land is no coast. */
const CUT = { west: 19, south: 40, north: 82, east: 180 };

function isCut([lng, lat]: Position, [nextLng, nextLat]: Position): boolean {
  const along = (value: number, next: number, edge: number) =>
    Math.abs(value - edge) < 0.002 && Math.abs(next - edge) < 0.002;
  return (
    along(lng, nextLng, CUT.west) ||
    along(lat, nextLat, CUT.south) ||
    along(lat, nextLat, CUT.north) ||
    along(Math.abs(lng), Math.abs(nextLng), CUT.east) ||
    // The piece beyond the 180° meridian has edges of its own.
    along(lng, nextLng, -168) ||
    (lng < 0 && (along(lat, nextLat, 60) || along(lat, nextLat, 73)))
  );
}

/** The shores of the land: its rings without the straight edges where the data was cut. */
export function coastOf(rings: readonly Position[][]): Position[][] {
  return rings.flatMap((ring) =>
    joinStretches(
      ring.flatMap((point, index): [Position, Position][] => {
        const next = ring[index + 1];
        return next && !isCut(point, next) ? [[point, next]] : [];
      }),
    ),
  );
}
