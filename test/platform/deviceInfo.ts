import type { DeviceInfo } from '@/lib/platform/deviceInfo';

export const deviceInfo: DeviceInfo = { osVersion: '35' };
