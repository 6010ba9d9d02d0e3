import { Barometer } from 'expo-sensors';

import { subscribeAppActivity } from './appState';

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
  const listen = () => Barometer.addListener(({ pressure }) => onPressure(pressure));
  let subscription = listen();
  // A ride outlives the screens, when the rider wipes the app away; the sensor ends with them, and
  // begins again only for a new listener.
  const stopRenewing = subscribeAppActivity((activity) => {
    if (activity !== 'active') return;
    subscription.remove();
    subscription = listen();
  });
  return () => {
    stopRenewing();
    subscription.remove();
  };
}
