import type { NavigationState } from 'expo-router/react-navigation';

import { inboxHistoryReset } from './inboxHistoryReset';

const TABS = { key: 'tabs', name: '(tabs)', state: { index: 2, routes: [] } };
const INBOX = { key: 'inbox', name: 'notifications' };
const EVENT = { key: 'event', name: 'event/[id]' };

function stackOf(...routes: NavigationState['routes']): NavigationState {
  const routeNames = ['(tabs)', 'notifications', 'event/[id]'];
  return { key: 'root', type: 'stack', stale: false, routeNames, routes, index: routes.length - 1 };
}

test.each([
  ['nothing', undefined],
  ['the tabs', stackOf(TABS, INBOX)],
  ['another screen on top', stackOf(TABS, INBOX, EVENT)],
])('leaves %s alone', (_, state) => {
  expect(inboxHistoryReset(state)).toBeNull();
});

test('keeps the tabs as they are, and makes them where a link has opened the app', () => {
  expect(inboxHistoryReset(stackOf(TABS, EVENT, INBOX))).toMatchObject({
    type: 'RESET',
    payload: { key: 'root', index: 1, routes: [TABS, INBOX] },
  });
  expect(inboxHistoryReset(stackOf(INBOX))?.payload).toMatchObject({
    index: 1,
    routes: [{ name: '(tabs)', key: 'home-inbox' }, INBOX],
  });
});
