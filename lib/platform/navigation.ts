import { router, useUnstableGlobalHref, type Href } from 'expo-router';
import { useEffect } from 'react';

let openAddress = '';

/** Tells `openRoute` which screen is open. */
export function useOpenAddress(): void {
  const address = useUnstableGlobalHref();
  useEffect(() => void (openAddress = address), [address]);
}

function addressOf(route: Href): string {
  if (typeof route === 'string') return route;
  return `${route.pathname}?${new URLSearchParams(route.params as Record<string, string>)}`;
}

/** Opens a screen above the current one, or a tab, for logic that runs beside all screens. */
export function openRoute(route: Href): void {
  const address = addressOf(route);
  if (address === openAddress) return;
  if (!address.startsWith('/(tabs)/')) router.push(route);
  // The tabs are below all screens already; another set of them would hold another map.
  else if (router.canDismiss()) router.dismissTo(route);
  else router.navigate(route);
}
