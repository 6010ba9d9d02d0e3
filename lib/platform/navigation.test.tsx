import { router, Stack, Tabs } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';

import { openRoute, useOpenAddress } from './navigation';

it('leads to a tab from another tab, from itself and from a page, with one set of tabs', () => {
  const app = renderRouter(
    {
      '(tabs)/_layout': () => <Tabs />,
      '(tabs)/events': () => null,
      '(tabs)/go': () => null,
      'event/[id]': () => null,
    },
    { initialUrl: '/go' },
  );
  const open = (route: Parameters<typeof openRoute>[0]) => {
    act(() => openRoute(route));
    return [app.getPathname(), app.getSearchParams()];
  };
  const weekend = (weekendFrom: string) => open(`/(tabs)/events?weekendFrom=${weekendFrom}`);
  expect(weekend('2026-06-06')).toEqual(['/events', { weekendFrom: '2026-06-06' }]);
  expect(weekend('2026-06-13')).toEqual(['/events', { weekendFrom: '2026-06-13' }]);
  expect(open('/event/7')).toEqual(['/event/7', { id: '7' }]);
  expect(open('/(tabs)/go')).toEqual(['/go', {}]);
  expect(router.canDismiss()).toBe(false);
});

function Layout() {
  useOpenAddress();
  return <Stack />;
}

it('opens no page above itself, however often its push is tapped', () => {
  const app = renderRouter(
    {
      _layout: Layout,
      index: () => null,
      'messages/[id]': () => null,
      garage: () => null,
    },
    { initialUrl: '/' },
  );
  const reminder = (motorcycleId: string) =>
    ({ pathname: '/garage', params: { motorcycleId } }) as const;
  const routes = [
    '/messages/7',
    '/messages/7',
    '/messages/8',
    reminder('1'),
    reminder('1'),
  ] as const;
  for (const route of routes) act(() => openRoute(route));
  const way = [app.getPathnameWithParams()];
  while (router.canGoBack()) {
    act(() => router.back());
    way.push(app.getPathnameWithParams());
  }
  expect(way).toEqual(['/garage?motorcycleId=1', '/messages/8', '/messages/7', '/']);
});
