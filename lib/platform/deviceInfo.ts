import Constants from 'expo-constants';
import { Platform } from 'react-native';

export interface DeviceInfo {
  /** The API level of Android; "web" in a browser. */
  osVersion: string;
  /** The app's version as it was configured for the build. */
  appVersion: string | null;
}

export const deviceInfo: DeviceInfo = {
  osVersion: Platform.OS === 'android' ? String(Platform.Version) : Platform.OS,
  appVersion: Constants.expoConfig?.version ?? null,
};
