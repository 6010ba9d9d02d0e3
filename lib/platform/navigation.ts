import { router, type Href } from 'expo-router';

/** Opens a screen above the current one, for logic that runs beside all screens. */
export function openRoute(route: Href): void {
  router.push(route);
}
