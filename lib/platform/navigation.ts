import { router, type Href } from 'expo-router';

/** Opens a screen above the current one, or a tab, for logic that runs beside all screens. */
export function openRoute(route: Href): void {
  const path = typeof route === 'string' ? route : route.pathname;
  // The tabs are below all screens already; another set of them would hold another map.
  if (path.startsWith('/(tabs)/')) router.dismissTo(route);
  else router.push(route);
}
