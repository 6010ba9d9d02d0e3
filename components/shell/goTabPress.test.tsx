/*
 * Checks when a press of the ride tab is taken over: only with a ride being recorded that belongs
 * to the signed-in account. Each case fills the real identity and session stores, then calls the
 * handler directly.
 */
import { openActiveRide } from '@/components/recording/openActiveRide';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { onGoTabPress } from './goTabPress';

// Replaced by a mock, so that the calls can be counted and no navigation runs.
jest.mock('@/components/recording/openActiveRide', () => ({ openActiveRide: jest.fn() }));

it.each([
  ["the rider's own ride", { identity: 'me', ride: { isRecording: true, ownerId: 'me' } }, true],
  ['no ride', { identity: 'me', ride: { isRecording: false, ownerId: 'me' } }, false],
  [
    "another account's ride",
    { identity: 'me', ride: { isRecording: true, ownerId: 'you' } },
    false,
  ],
  [
    'a ride while signed out',
    { identity: null, ride: { isRecording: true, ownerId: 'me' } },
    false,
  ],
])('a press of the ride tab during %s', (_when, { identity, ride }, leadsToRide) => {
  jest.clearAllMocks();
  setSocialAuthIdentity(identity);
  useSessionStore.setState(ride);
  const preventDefault = jest.fn();
  onGoTabPress({ preventDefault });
  // Both go together: cancelling without opening would leave the press without effect.
  expect(preventDefault).toHaveBeenCalledTimes(leadsToRide ? 1 : 0);
  expect(openActiveRide).toHaveBeenCalledTimes(leadsToRide ? 1 : 0);
});
