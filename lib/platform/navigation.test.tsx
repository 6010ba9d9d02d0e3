/*
 * Runs `openRoute` and `openInPlace` against a real in-memory router and checks where each call
 * leads. `Layout` reports the open address to the module, so a repeated route reaches `reopenPage`
 * instead of the stack. Pages record their reopenings, and walking back at the end shows what was
 * pushed.
 */
import { router, Stack, Tabs, useLocalSearchParams } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';

import { openInPlace, openRoute, useOpenAddress } from './navigation';
import { coverPages } from './openWindows';
import { useReopening } from './useReopening';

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
  // `act` lets the router settle, so the path and parameters read afterwards are those of the new
  // screen.
  const open = (route: Parameters<typeof openRoute>[0]) => {
    act(() => openRoute(route));
    return [app.getPathname(), app.getSearchParams()];
  };
  const weekend = (weekendFrom: string) => open(`/(tabs)/events?weekendFrom=${weekendFrom}`);
  expect(weekend('2026-06-06')).toEqual(['/events', { weekendFrom: '2026-06-06' }]);
  expect(weekend('2026-06-13')).toEqual(['/events', { weekendFrom: '2026-06-13' }]);
  // A page now lies above the tabs, so `canDismiss()` is true and the next tab route goes through
  // `dismissTo`, not `navigate`.
  expect(open('/event/7')).toEqual(['/event/7', { id: '7' }]);
  expect(open('/(tabs)/go')).toEqual(['/go', {}]);
  expect(router.canDismiss()).toBe(false);
});

function Layout() {
  useOpenAddress();
  return <Stack />;
}

it('opens no page above itself, but tells it of each push that leads there', () => {
  const reopened: string[] = [];
  function Chat() {
    const { id } = useLocalSearchParams<{ id: string }>();
    useReopening(() => reopened.push(id));
    return null;
  }
  const app = renderRouter(
    {
      _layout: Layout,
      index: () => null,
      'messages/[id]': Chat,
      garage: () => null,
    },
    { initialUrl: '/' },
  );
  // As an object this route becomes `/garage?motorcycleId=1` in `addressOf`, and it must equal the
  // router's own address for the second one to count as open.
  const reminder = (motorcycleId: string) =>
    ({ pathname: '/garage', params: { motorcycleId } }) as const;
  const routes = [
    '/messages/7',
    '/messages/7',
    '/messages/8',
    reminder('1'),
    reminder('1'),
  ] as const;
  // One `act` per route: the effect in `useOpenAddress` has to store the new address before the
  // next call compares with it.
  for (const route of routes) act(() => openRoute(route));
  expect(reopened).toEqual(['7']);
  // Back to the one below, which is the open one from then on.
  for (let count = 0; count < 2; count += 1) act(() => openInPlace('/messages/8'));
  // The first call only goes back from the garage; the second finds `/messages/8` open and reopens
  // it.
  expect(reopened).toEqual(['7', '8']);
  act(() => openRoute(reminder('1')));
  const way = [app.getPathnameWithParams()];
  while (router.canGoBack()) {
    act(() => router.back());
    way.push(app.getPathnameWithParams());
  }
  expect(way).toEqual(['/garage?motorcycleId=1', '/messages/8', '/messages/7', '/']);
});

it('shows a page that lies beneath its own photo', () => {
  const app = renderRouter(
    { _layout: Layout, 'messages/[id]': () => null },
    { initialUrl: '/messages/7' },
  );
  const uncover = coverPages();
  act(() => openRoute('/messages/7'));
  uncover();
  // Uncovered again, the same address is reopened, not pushed, so a single step back reaches the
  // first page.
  act(() => openRoute('/messages/7'));
  act(() => router.back());
  expect([app.getPathname(), router.canGoBack()]).toEqual(['/messages/7', false]);
});
