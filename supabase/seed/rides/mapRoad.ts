import { haversineDistance, type Position } from '@/lib/track/geometry';
import { readShapes } from '@/scripts/buildBasemap/source';

let roads: Position[][] | undefined;

/** The road of the base map that passes nearest to a place, from there on for that many metres. */
export function roadNear(place: Position, metres: number): Position[] {
  roads ??= readShapes('roads').flatMap(({ lines }) =>
    lines.map((line) => line.map(([lng, lat]) => ({ lat, lng }))),
  );
  let nearest = { distance: Infinity, road: [] as Position[], index: 0 };
  for (const road of roads) {
    road.forEach((position, index) => {
      const distance = haversineDistance(place, position);
      if (distance < nearest.distance) nearest = { distance, road, index };
    });
  }
  const { road, index } = nearest;
  // The longer side of the road leads away from the town.
  const ahead = index < road.length / 2 ? road.slice(index) : road.slice(0, index + 1).reverse();
  let ridden = 0;
  return ahead.filter((position, at) => {
    if (at > 0) ridden += haversineDistance(ahead[at - 1]!, position);
    return ridden <= metres;
  });
}
