import { notificationPermissionAllowed } from './phoneNotifications';

it.each([
  [{ status: 'granted' }, true],
  [{ status: 'denied' }, false],
  [{ status: 'undetermined', ios: { status: 0 } }, false],
  // Quiet notifications: the rider was never asked, and sees them all the same.
  [{ status: 'undetermined', ios: { status: 3 } }, true],
])('%j lets notifications through: %s', (permission, isAllowed) => {
  expect(notificationPermissionAllowed(permission)).toBe(isAllowed);
});
