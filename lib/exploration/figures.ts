/** "2,5", "10": no more decimals than asked for, and none that say nothing. */
export function explorationFigure(value: number, decimals = 1): string {
  return value.toLocaleString('ru-RU', { maximumFractionDigits: decimals });
}

/** An area in square kilometres, without its unit. */
export function squareKilometres(areaM2: number, decimals = 1): string {
  return explorationFigure(areaM2 / 1_000_000, decimals);
}

/** A distance in kilometres, without its unit. */
export function exploredKilometres(meters: number): string {
  return explorationFigure(meters / 1000, 2);
}
