import { Platform } from 'react-native';

export interface DeviceInfo {
  /** The API level of Android; "web" in a browser. */
  osVersion: string;
}

export const deviceInfo: DeviceInfo = {
  osVersion: Platform.OS === 'android' ? String(Platform.Version) : Platform.OS,
};
