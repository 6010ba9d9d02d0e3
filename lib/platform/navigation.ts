import { router, type Href } from 'expo-router';

/** Opens a screen above the current one, or a tab, for logic that runs beside all screens. */
export function openRoute(route: Href): void {
  const path = typeof route === 'string' ? route : route.pathname;
  if (!path.startsWith('/(tabs)/')) router.push(route);
  // The tabs are below all screens already; another set of them would hold another map.
  else if (router.canDismiss()) router.dismissTo(route);
  else router.navigate(route);
}
