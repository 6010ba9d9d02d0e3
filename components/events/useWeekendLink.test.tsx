/*
 * Checks when a weekend link takes effect on a phone that has no home area yet. The hook is
 * rendered while the home area is still syncing and again when that has ended, and the store's
 * edit counter tells whether the filters were set.
 */
import { renderHook } from '@testing-library/react-native';

import { useDiscoveryFilters } from '@/lib/events/discoveryView';

import type { DiscoveryFeed } from './useDiscoveryFeed';
import { useWeekendLink } from './useWeekendLink';

/**
 * Jest lets a mock factory use an outer variable only if its name begins with "mock". It is read
 * when the hook runs, so each case can set its own link.
 */
let mockParams = {};
jest.mock('expo-router', () => ({
  useLocalSearchParams: () => mockParams,
  useNavigation: () => ({ dispatch: jest.fn() }),
}));
jest.mock('expo-router/react-navigation', () => ({
  useIsFocused: () => true,
  CommonActions: { setParams: jest.fn() },
}));
jest.mock('./refreshRaces', () => ({ refreshRaces: async () => {} }));

/** On a new phone, whose server may know the home area. */
const feed = (syncing: boolean) =>
  ({
    isHydrated: true,
    isReady: !syncing,
    home: { homeArea: null, syncing, weekendDiscipline: 'mx' },
  }) as unknown as DiscoveryFeed;

it.each([
  ['national', 'all'],
  ['local', 'mx'],
] as const)('a %s weekend waits for the home area only if it is about it', (scope, discipline) => {
  mockParams = { weekendFrom: '2027-06-12', weekendTo: '2027-06-13', weekendScope: scope };
  // The store outlives a case, so the counter is compared with its value at the start and not with
  // zero.
  const before = useDiscoveryFilters.getState().edits;
  const { rerender } = renderHook(
    ({ syncing }: { syncing: boolean }) => useWeekendLink(feed(syncing), () => {}),
    { initialProps: { syncing: true } },
  );
  const isShown = () => useDiscoveryFilters.getState().edits > before;
  expect(isShown()).toBe(scope === 'national');
  rerender({ syncing: false });
  expect(isShown()).toBe(true);
  expect(useDiscoveryFilters.getState().filters).toMatchObject({ weekendOnly: true, discipline });
});
