import { router, Tabs } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';

import { openRoute } from './navigation';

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
