import { router } from 'expo-router';

/** Back, or to the events tab where the app was opened on this very screen. */
export function safeBack(): void {
  if (router.canGoBack()) router.back();
  else router.replace('/(tabs)/events');
}
