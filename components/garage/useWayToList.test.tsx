import { renderHook } from '@testing-library/react-native';
import { useNavigation, useRouter } from 'expo-router';

import { useWayToList } from './useWayToList';

jest.mock('expo-router', () => ({ useNavigation: jest.fn(), useRouter: jest.fn() }));

const tabs = { name: '(tabs)' };
const list = { name: 'garage', params: {} };
const bike = { name: 'garage-bike/[motorcycleId]', params: { motorcycleId: '1' } };
const reminder = { name: 'garage', params: { motorcycleId: '1' } };

test.each([
  ['the list below', [tabs, list, bike], 'dismiss', 1],
  ['the list below a reminder', [tabs, list, reminder], 'dismiss', 1],
  ['the list below several motorcycles', [tabs, list, bike, reminder], 'dismiss', 2],
  ['a new list when there is none', [tabs, reminder], 'dismissTo', '/garage'],
])('the way back leads to %s', (_, routes, call, to) => {
  const router = { dismiss: jest.fn(), dismissTo: jest.fn() };
  jest.mocked(useRouter).mockReturnValue(router as never);
  const getState = () => ({ routes, index: routes.length - 1 });
  jest.mocked(useNavigation).mockReturnValue({ getState } as never);
  renderHook(useWayToList).result.current();
  expect(router[call as keyof typeof router]).toHaveBeenCalledWith(to);
});
