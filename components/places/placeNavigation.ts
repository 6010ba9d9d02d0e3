import { router, type Href } from 'expo-router';

/** Back, or to a screen that always makes sense where the app was opened on this very page. */
export function backOr(screen: Href): void {
  if (router.canGoBack()) router.back();
  else router.replace(screen);
}

export const openMap = () => router.push('/(tabs)/map');
