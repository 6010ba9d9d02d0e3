import { router, useUnstableGlobalHref, type Href } from 'expo-router';
import { useEffect } from 'react';

import { areCovered } from './openWindows';
import { reopenPage } from './useReopening';

let openAddress = '';

/** Tells `openRoute` which screen is open. */
export function useOpenAddress(): void {
  const address = useUnstableGlobalHref();
  useEffect(() => void (openAddress = address), [address]);
}

/** The tabs are below all screens already; another set of them would hold another map. */
let leaveForTab = (route: Href) => router.dismissTo(route);

/** For what knows the way back from a tab to the pages that have closed above it. */
export function setWayToTabs(leave: (route: Href) => void): void {
  leaveForTab = leave;
}

function addressOf(route: Href): string {
  if (typeof route === 'string') return route;
  return `${route.pathname}?${new URLSearchParams(route.params as Record<string, string>)}`;
}

/** Opens a screen above the current one, or a tab, for logic that runs beside all screens. */
export function openRoute(route: Href): void {
  const address = addressOf(route);
  // Beneath a window the open page isn't seen: another one comes into front, without the window.
  if (address === openAddress && !areCovered()) reopenPage();
  else if (!address.startsWith('/(tabs)/')) router.push(route);
  else if (router.canDismiss()) leaveForTab(route);
  else router.navigate(route);
}

/** Opens a screen in place of the current one, unless it is open below: then that one comes back. */
export function openInPlace(route: Href): void {
  if (addressOf(route) === openAddress) reopenPage();
  router.dismissTo(route);
}
