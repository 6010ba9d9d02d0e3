import { Barometer } from 'expo-sensors';

/**
 * Reports the air pressure in hPa until the returned function is called; null on a device without
 * a barometer. Android sends nothing while the app is in the background.
 */
export async function watchPressure(
  intervalMs: number,
  onPressure: (pressure: number) => void,
): Promise<(() => void) | null> {
  if (!(await Barometer.isAvailableAsync())) return null;
  Barometer.setUpdateInterval(intervalMs);
  const subscription = Barometer.addListener(({ pressure }) => onPressure(pressure));
  return () => subscription.remove();
}
