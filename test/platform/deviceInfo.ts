/*
 * Fixed system and app versions, so that what depends on them comes out the same each time.
 */
import type { DeviceInfo } from '@/lib/platform/deviceInfo';

export const deviceInfo: DeviceInfo = { osVersion: '35', appVersion: '1.0.0' };
