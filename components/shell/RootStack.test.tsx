import { router, Slot } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';
import { useEffect } from 'react';

import { openActiveRide } from '@/components/recording/openActiveRide';

import { RootStack } from './RootStack';

// The stack misses the routes that are left out here.
jest.spyOn(console, 'warn').mockImplementation(() => {});

it('opens the running ride once, also from a page that a push has opened above it', async () => {
  let rides = 0;
  function Ride() {
    useEffect(() => {
      rides += 1;
      return () => void (rides -= 1);
    }, []);
    return null;
  }
  const app = renderRouter(
    {
      _layout: RootStack,
      '(tabs)/_layout': () => <Slot />,
      '(tabs)/events': () => null,
      'recording/active': Ride,
      'messages/[id]': () => null,
    },
    { initialUrl: '/events' },
  );
  act(openActiveRide);
  act(() => router.push('/messages/7'));
  act(openActiveRide);
  expect(app.getPathname()).toBe('/recording/active');
  expect(rides).toBe(1);
  act(() => router.back());
  expect(app.getPathname()).toBe('/messages/7');
});
