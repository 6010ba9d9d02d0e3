import { router, useNavigationContainerRef, type Href } from 'expo-router';
import { useEffect } from 'react';

/*
 * A browser goes back through the addresses that were open. It only finds the page again when the tab
 * opens above it.
 */

let navigation: ReturnType<typeof useNavigationContainerRef> | null = null;

export function openTab(route: Href): void {
  router.push(route);
}

export const openPageOrTab = openTab;

/** Whether this very tab is what the page in front was opened from. */
function liesBelow(route: Href): boolean {
  const pages = navigation?.getRootState().routes[0]?.state?.routes;
  const below = pages?.at(-2);
  const tab = below?.state?.routes[below.state.index ?? 0];
  return !!tab && route === `/${below?.name}/${tab.name}`;
}

export function replaceWithTab(route: Href): void {
  // Another set of tabs would hold another map.
  if (liesBelow(route)) router.back();
  else router.replace(route);
}

/** Pages stay open below the tab. */
export const leadsBackTo = (_page: string) => false;

export function endTabVisit(): void {}

export function useWayBackToPage(): void {
  const app = useNavigationContainerRef();
  useEffect(() => void (navigation = app), [app]);
}
