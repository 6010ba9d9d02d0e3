import { router, useNavigationContainerRef, useSegments, type Href } from 'expo-router';
import { useEffect } from 'react';
import { create } from 'zustand';

import { useStepBack } from '@/components/ui/useCloseOnBack';
import { after } from '@/lib/platform/clock';
import { setWayToTabs } from '@/lib/platform/navigation';
import { keepOpenEditors } from '@/lib/writing/editors';

/*
 * Pages stand above the tabs. What leads from a page into a tab goes down to the tabs that are there:
 * another set of them would hold another map. The pages close, so they are remembered for the way back.
 */

type Navigation = ReturnType<typeof useNavigationContainerRef>;
type RootState = ReturnType<Navigation['getRootState']>;

interface TabVisit {
  tab: string;
  /** All that was open before. */
  before: RootState;
  /** What was written there stays for the way back. */
  forget: () => void;
  /** The one from which this one began. */
  previous: TabVisit | null;
}

/** Pages need a moment to close, and those that come back to find what was written in them. */
const SETTLE_MS = 1000;

const useTabVisit = create<{ visit: TabVisit | null }>(() => ({ visit: null }));

/** Of the whole app, as long as it has tabs. */
let navigation: Navigation | null = null;

const pathOf = (route: Href) => (typeof route === 'string' ? route.split('?')[0]! : route.pathname);

/** The stack of pages, with the tabs below them, is the only thing in the root. */
const pagesOf = (root: RootState) => root.routes[0]?.state?.routes ?? [];

function visit(route: Href, before: RootState): void {
  // A second press can come when the page has closed already.
  const hasPage = pagesOf(before).length > 1;
  if (hasPage) {
    const { visit: previous } = useTabVisit.getState();
    const visit = { tab: pathOf(route), before, forget: keepOpenEditors(), previous };
    useTabVisit.setState({ visit });
    after(SETTLE_MS, () => {
      if (useTabVisit.getState().visit === visit && isOpen(pagesOf(before).at(-1)))
        endLatestVisit();
    });
  }
  router.dismissTo(route);
}

/** A page with unsaved changes asks first, and its rider may stay. */
const isOpen = (page: ReturnType<typeof pagesOf>[number] | undefined) =>
  !!navigation && pagesOf(navigation.getRootState()).some(({ key }) => key === page?.key);

/** Leads from a page into a tab, such as "/(tabs)/map". */
export function openTab(route: Href): void {
  if (navigation) visit(route, navigation.getRootState());
  else router.push(route);
}

/** The same for a page that nobody needs to see again: back leads to the one below it. */
export function replaceWithTab(route: Href): void {
  if (navigation) visit(route, withoutTopPage(navigation.getRootState()));
  else router.replace(route);
}

/** Opens what may be either, a page or a tab. */
export function openPageOrTab(route: Href): void {
  if (pathOf(route).startsWith('/(tabs)/')) openTab(route);
  else router.push(route);
}

function withoutTopPage(root: RootState): RootState {
  const [stack] = root.routes;
  const pages = pagesOf(root).slice(0, -1);
  if (!stack || pages.length === 0) return root;
  const state = { ...stack.state, routes: pages, index: pages.length - 1 } as RootState;
  return { ...root, routes: [{ ...stack, state }] };
}

function endLatestVisit(): void {
  const { visit } = useTabVisit.getState();
  if (!visit) return;
  useTabVisit.setState({ visit: visit.previous });
  after(SETTLE_MS, visit.forget);
}

/** Whether a visit to a tab leads back to this page, and to what was written there. */
export const leadsBackTo = (page: string) => {
  const { visit } = useTabVisit.getState();
  return !!visit && pagesOf(visit.before).some(({ key }) => key === page);
};

/** The rider has gone on to another tab: back leads as it always does there. */
export function endTabVisit(): void {
  while (useTabVisit.getState().visit) endLatestVisit();
}

/** For the tabs: back leads to the page that led here. */
export function useWayBackToPage(): void {
  const app = useNavigationContainerRef();
  const visit = useTabVisit((state) => state.visit);
  const tab = `/${useSegments().join('/')}`;
  useEffect(() => {
    navigation = app;
    setWayToTabs(openTab);
    return () => {
      navigation = null;
      endTabVisit();
    };
  }, [app]);
  useStepBack(visit?.tab === tab, () => {
    endLatestVisit();
    if (visit) app.resetRoot(visit.before);
  });
}
