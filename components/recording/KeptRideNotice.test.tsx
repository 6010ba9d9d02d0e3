/*
 * Checks that the notice appears only when a ride was left unfinished, and that the announcement
 * reaches the notification tray only once the app is in the background. Each test starts from a
 * reset device.
 */
import { act, render, screen } from '@testing-library/react-native';

import { announceKeptRide, KEPT_RIDE } from '@/lib/recording/keptRide';
import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { notificationTray } from '@/test/platform/notifications';
import { ANNA, settle } from '@/test/recording';
import { finishedRide, rideWith } from '@/test/rides';

import { KeptRideNotice } from './KeptRideNotice';

beforeEach(resetDevice);

test('whoever was signed out on the way learns that the ride is safe', async () => {
  await finishedRide(ANNA, []);
  render(<KeptRideNotice />);
  // Lets the database lookup end first; without this the check for no text would pass before any
  // answer had come.
  await act(settle);
  expect(screen.queryByText(KEPT_RIDE)).toBeNull();
  // The lookup runs once per mount, so the second ride needs a fresh component.
  screen.unmount();

  await rideWith(ANNA);
  render(<KeptRideNotice />);
  await act(settle);
  screen.getByText(KEPT_RIDE);
});

test('a notification tells it while the app is not in front', async () => {
  await announceKeptRide();
  expect(notificationTray().presented).toEqual([]);
  setAppActivity('background');
  await announceKeptRide();
  expect(notificationTray().presented).toMatchObject([{ body: KEPT_RIDE }]);
});
