import { router, type Href } from 'expo-router';

import { hasEarlierPage, leavePage } from '@/lib/platform/backButton';

/** Back, or to a screen that always makes sense where the app was opened on this very one. */
export function backOr(screen: Href): void {
  if (router.canGoBack()) router.back();
  else if (hasEarlierPage()) leavePage();
  else router.replace(screen);
}

/** Back, or to the events tab. */
export function safeBack(): void {
  backOr('/(tabs)/events');
}
