import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';

export function validStartPoint(point: GeoPoint | null | undefined): point is GeoPoint {
  return !!point && isOnEarth(point);
}

/** The line that tells where a ride began; without a name, by its coordinates. */
export function historyLocationLabel(
  point: GeoPoint | null | undefined,
  name?: string | null,
): string {
  if (!validStartPoint(point)) return 'Место старта недоступно';
  return `Старт · ${name || `${point.latitude.toFixed(3)}, ${point.longitude.toFixed(3)}`}`;
}
