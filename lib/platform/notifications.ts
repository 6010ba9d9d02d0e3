import { PermissionsAndroid } from 'react-native';

/** Before Android 13 notifications need no permission, and the answer is true at once. */
export async function requestNotificationPermission(): Promise<boolean> {
  const permission = PermissionsAndroid.PERMISSIONS.POST_NOTIFICATIONS;
  return (await PermissionsAndroid.request(permission)) === PermissionsAndroid.RESULTS.GRANTED;
}
