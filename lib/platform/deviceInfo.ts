import { Platform } from 'react-native';

export interface DeviceInfo {
  /** Android: the API level. */
  osVersion: string;
}

export const deviceInfo: DeviceInfo = { osVersion: String(Platform.Version) };
