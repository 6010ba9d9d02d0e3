export interface StartPoint {
  latitude: number;
  longitude: number;
}

export function validStartPoint(point: StartPoint | null | undefined): point is StartPoint {
  // Not a number fails both comparisons.
  return !!point && Math.abs(point.latitude) <= 90 && Math.abs(point.longitude) <= 180;
}

/** The line that tells where a ride began; without a name, by its coordinates. */
export function historyLocationLabel(
  point: StartPoint | null | undefined,
  name?: string | null,
): string {
  if (!validStartPoint(point)) return 'Место старта недоступно';
  return `Старт · ${name || `${point.latitude.toFixed(3)}, ${point.longitude.toFixed(3)}`}`;
}
