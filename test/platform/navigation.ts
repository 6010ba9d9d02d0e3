import type { Href } from 'expo-router';

import { inProcess } from '@/test/device';

const state = inProcess('navigation', () => [] as Href[]);

export function openRoute(route: Href): void {
  state().push(route);
}

export function setWayToTabs(): void {}

/** The screens that the app opened by itself, oldest first. */
export function openedRoutes(): readonly Href[] {
  return state();
}
