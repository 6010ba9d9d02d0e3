/*
 * Tests the hook that asks for a review some time after a ride's result has opened. The request
 * itself is replaced by a spy, so the tests look at when it is called and at what its third
 * argument, the question whether the moment still holds, answers afterwards.
 */
import { renderHook } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { appUpdates } from '@/lib/release/appUpdates';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { passTime } from '@/test/platform/clock';
import { ANNA, BORIS } from '@/test/recording';

import { appReview } from './appReview';
import { useRideReview } from './useRideReview';

// Without navigation the screen counts as focused for as long as the hook is mounted.
jest.mock('expo-router', () => ({
  useFocusEffect: jest.requireActual<typeof import('react')>('react').useEffect,
}));

const RIDE = { ownerId: ANNA, id: 'ride', finishedAt: '2026-05-02T07:00:00.000Z' };
const request = jest.spyOn(appReview, 'request').mockResolvedValue();
/**
 * Asks anew on each call, through the function handed to the first request.
 */
const isStillWanted = () => request.mock.calls[0]![2]();

beforeEach(() => {
  request.mockClear();
  AppState.currentState = 'active';
  setSocialAuthIdentity(ANNA);
});

test('asks ten seconds after the result has opened, unless the rider uses it', () => {
  const { result, rerender } = renderHook(useRideReview, { initialProps: RIDE });
  passTime(9999);
  expect(request).not.toHaveBeenCalled();
  passTime(1);
  expect(request).toHaveBeenCalledWith(ANNA, 'ride', expect.any(Function));
  expect(isStillWanted()).toBe(true);
  result.current();
  expect(isStillWanted()).toBe(false);

  rerender({ ...RIDE, id: 'next' });
  // Called off before the ten seconds are over, so the second ride's request is never made.
  result.current();
  passTime(60_000);
  expect(request).toHaveBeenCalledTimes(1);
});

test.each([
  ['a ride begins', () => useSessionStore.setState({ isRecording: true })],
  ['an update waits', () => appUpdates.store.setState({ status: 'available' })],
  ['another rider signs in', () => setSocialAuthIdentity(BORIS)],
])('asks no more once %s', (_, happens) => {
  renderHook(useRideReview, { initialProps: RIDE });
  passTime(10_000);
  expect(isStillWanted()).toBe(true);
  happens();
  expect(isStillWanted()).toBe(false);
  // These stores outlive the case, and a ride or an update left in them would spoil the next one.
  // The account is set again by `beforeEach`.
  useSessionStore.setState({ isRecording: false });
  appUpdates.store.setState({ status: 'idle' });
});
