const listeners = new Set<(pressure: number) => void>();
let present = false;

export async function watchPressure(
  _intervalMs: number,
  onPressure: (pressure: number) => void,
): Promise<(() => void) | null> {
  if (!present) return null;
  listeners.add(onPressure);
  return () => {
    listeners.delete(onPressure);
  };
}

/** Gives the device a barometer, or takes it away. */
export function setBarometerPresent(value: boolean): void {
  present = value;
}

/** The air pressure changes to this many hPa. */
export function emitPressure(pressure: number): void {
  for (const listener of [...listeners]) listener(pressure);
}
