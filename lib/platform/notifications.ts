import { PermissionsAndroid, Platform } from 'react-native';

const ANDROID_13 = 33;

/** Earlier versions of Android know no such permission and show all notifications. */
export async function requestNotificationPermission(): Promise<boolean> {
  if (Number(Platform.Version) < ANDROID_13) return true;
  const permission = PermissionsAndroid.PERMISSIONS.POST_NOTIFICATIONS;
  return (await PermissionsAndroid.request(permission)) === PermissionsAndroid.RESULTS.GRANTED;
}
