const STEPS = 20;

/** Where a speed was not measured. */
export const UNKNOWN_SPEED_COLOR = '#929AA4';

/** From 0, blue, over yellow to 1, red. */
export function speedToColor(fraction: number): string {
  const isLower = fraction < 0.5;
  const part = isLower ? fraction * 2 : (fraction - 0.5) * 2;
  const [red, green, blue] = isLower
    ? [66 + 189 * part, 133 + 67 * part, 244 - 244 * part]
    : [255, 200 - 150 * part, 0];
  return `rgb(${Math.round(red)},${Math.round(green)},${Math.round(blue)})`;
}

/** So few that neighbouring points of a track often share one. */
export const SPEED_ROUTE_COLORS: readonly string[] = Array.from({ length: STEPS + 1 }, (_, step) =>
  speedToColor(step / STEPS),
);

export function speedStepColor(speed: number, maxSpeed: number): string {
  return SPEED_ROUTE_COLORS[Math.min(STEPS, Math.round((speed / maxSpeed) * STEPS))]!;
}

/** How many km/h lie between two colours. */
export function speedPerColor(maxSpeed: number): number {
  return maxSpeed / STEPS;
}
