import { Linking } from 'react-native';

/** Fails when the device has nothing that opens the address. */
export async function openUrl(url: string): Promise<void> {
  await Linking.openURL(url);
}

/** The system's page with this app's permissions. */
export function openAppSettings(): Promise<void> {
  return Linking.openSettings();
}

/** Opens the dialler with the number; the rider presses the call button. */
export async function dialNumber(phone: string): Promise<void> {
  await Linking.openURL(`tel:${phone}`);
}

/** The link that started the app. */
export function getLaunchUrl(): Promise<string | null> {
  return Linking.getInitialURL();
}

export function subscribeIncomingUrls(listener: (url: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}
