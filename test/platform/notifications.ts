import { onDevice } from '@/test/device';

const state = onDevice('notifications', () => ({ isAllowed: true, wasAsked: false }));

export async function requestNotificationPermission(): Promise<boolean> {
  state().wasAsked = true;
  return state().isAllowed;
}

export function setNotificationsAllowed(isAllowed: boolean): void {
  state().isAllowed = isAllowed;
}

export function wasNotificationPermissionAsked(): boolean {
  return state().wasAsked;
}
