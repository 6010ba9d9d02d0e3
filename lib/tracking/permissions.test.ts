/*
 * Runs `requestPermissions` against a simulated device and checks when it asks the rider, what it
 * returns, and what it leaves alone. The dialog cases start the request without awaiting it,
 * answer the open alert, then await the result. The remaining cases expect no dialog.
 */
import { resetDevice } from '@/test/device';
import { dismissAlert, openAlerts, pressAlert } from '@/test/platform/alerts';
import { locationPermission, setLocation } from '@/test/platform/location';
import {
  setNotificationsAllowed,
  wasNotificationPermissionAsked,
} from '@/test/platform/notifications';
import { settle } from '@/test/recording';

import { requestPermissions } from './permissions';

const denied = locationPermission('denied');
const granted = locationPermission('granted');
const unasked = locationPermission('undetermined');

beforeEach(resetDevice);

// In the first case the background answer is a refusal and the result is still true; in the second
// the foreground refusal decides, although background would be granted.
test.each([
  [
    'the rider agrees',
    () => pressAlert('Продолжить'),
    { foreground: granted, background: denied },
    true,
  ],
  [
    'the rider agrees, not so the system',
    () => pressAlert('Продолжить'),
    { foreground: denied, background: granted },
    false,
  ],
  ['not now', () => pressAlert('Не сейчас'), { foreground: granted, background: granted }, false],
  [
    'a touch beside the dialog',
    () => dismissAlert(),
    { foreground: granted, background: granted },
    false,
  ],
])('the first ride asks: %s', async (_name, respond, answers, expected) => {
  setLocation({ foreground: unasked, background: unasked, answers });
  // Awaiting here would hang: the promise stays pending until `respond` answers the dialog.
  const isAllowed = requestPermissions();
  await settle();
  expect(openAlerts()[0]!.title).toBe('Геолокация во время заезда');
  respond();
  expect(await isAllowed).toBe(expected);
});

test('notifications are no matter of the ride: it records without them and asks for none', async () => {
  setNotificationsAllowed(false);
  expect(await requestPermissions()).toBe(true);
  expect(wasNotificationPermissionAsked()).toBe(false);
});

test('nothing is asked without need', async () => {
  expect(await requestPermissions()).toBe(true);
  // With `false` the undetermined foreground permission is simply reported as not granted.
  setLocation({ foreground: unasked, background: unasked });
  expect(await requestPermissions(false)).toBe(false);
  expect(openAlerts()).toHaveLength(0);
});
