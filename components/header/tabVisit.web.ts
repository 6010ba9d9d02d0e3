import { router, type Href } from 'expo-router';

/*
 * A browser goes back through the addresses that were open. It only finds the page again when the tab
 * opens above it.
 */

export function openTab(route: Href): void {
  router.push(route);
}

export const openPageOrTab = openTab;

export function replaceWithTab(route: Href): void {
  router.replace(route);
}

export function endTabVisit(): void {}

export function useWayBackToPage(): void {}
