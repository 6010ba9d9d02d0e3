import { onDevice } from '@/test/device';

const state = onDevice('notifications', () => ({ isAllowed: true }));

export async function requestNotificationPermission(): Promise<boolean> {
  return state().isAllowed;
}

export function setNotificationsAllowed(isAllowed: boolean): void {
  state().isAllowed = isAllowed;
}
