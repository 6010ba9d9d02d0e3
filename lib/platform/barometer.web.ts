/** Browsers know no air pressure. */
export async function watchPressure(
  _intervalMs: number,
  _onPressure: (pressure: number) => void,
): Promise<(() => void) | null> {
  return null;
}
