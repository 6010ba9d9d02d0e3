/*
 * Runs the real `RootStack` over stub routes and checks after each step which page is in front and
 * how many ride pages are mounted.
 */
import { router, Slot } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';
import { useEffect } from 'react';

import { GroupScreen } from '@/components/recording/GroupScreen';
import { openActiveRide } from '@/components/recording/openActiveRide';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { RootStack } from './RootStack';

// The stack misses the routes that are left out here.
jest.spyOn(console, 'warn').mockImplementation(() => {});

it('has one page of the running ride, however often riders and pushes lead to it', async () => {
  let rides = 0;
  function Ride() {
    useEffect(() => {
      // Counts up on mounting and down on unmounting, so `rides` includes a ride page that lies
      // covered by another screen.
      rides += 1;
      return () => void (rides -= 1);
    }, []);
    return null;
  }
  const rider = '5eed0000-0000-4000-8000-000000000001';
  setSocialAuthIdentity(rider);
  // A ride of the signed-in rider is running, which is why `GroupScreen` leads to the active ride
  // below.
  useSessionStore.setState({ isRecording: true, ownerId: rider, sessionId: 'ride' });
  const app = renderRouter(
    {
      _layout: RootStack,
      '(tabs)/_layout': () => <Slot />,
      '(tabs)/events': () => null,
      'messages/[id]': () => null,
      'recording/active': Ride,
      'recording/group': GroupScreen,
    },
    { initialUrl: '/events' },
  );
  const shown = async (open: () => void) => {
    await act(async () => open());
    return [app.getPathname(), rides];
  };
  expect(await shown(openActiveRide)).toEqual(['/recording/active', 1]);
  expect(await shown(() => router.push('/messages/7'))).toEqual(['/messages/7', 1]);
  expect(await shown(openActiveRide)).toEqual(['/recording/active', 1]);
  expect(await shown(() => router.push('/recording/group'))).toEqual(['/recording/active', 1]);
  expect(await shown(() => router.push('/recording/group'))).toEqual(['/recording/active', 1]);
  // Coming back to the ride moved its page above the messages instead of adding one, and the two
  // group visits left nothing behind, so a single step back uncovers the messages.
  expect(await shown(router.back)).toEqual(['/messages/7', 0]);
  expect(await shown(router.back)).toEqual(['/events', 0]);
});
