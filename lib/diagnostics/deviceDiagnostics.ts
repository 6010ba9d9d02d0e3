/*
 * Takes one snapshot of the phone for a report. Five questions go to the system side by side, and
 * each has its own time limit and its own catch, so one silent or failing answer costs only its
 * own fields. The native module's two answers then pass field by field through small filters that
 * keep a value of the expected kind or turn it into null. Permissions take a separate path, which
 * tells a missing answer apart from an unfamiliar one.
 */
import { fieldsOf } from '@/lib/backend/record';
import { wallTime } from '@/lib/platform/clock';
import { deviceInfo } from '@/lib/platform/deviceInfo';
import {
  getBackgroundPermission,
  getForegroundPermission,
  hasServicesEnabled,
  type LocationPermission,
} from '@/lib/platform/location';
import { getDiagnostics, getInstallation } from '@/lib/platform/release';

import { diagnosticTimeout } from './diagnosticTimeout';
import { isBuild, isVersion } from './events';

/** What matters on a device for GPS in the background. Null wherever the system doesn't tell. */
export interface DeviceDiagnostics extends NativeDiagnostics {
  /**
   * Read once all five questions have ended, so it can be some seconds later than the call.
   */
  capturedAt: number;
  platform: 'android';
  osVersion: string;
  foregroundPermission: PermissionReport;
  backgroundPermission: PermissionReport;
  locationServicesEnabled: boolean | null;
}

interface NativeDiagnostics {
  version: string | null;
  build: string | null;
  /**
   * Only a report that says `available: true` counts as available. One that failed or timed out
   * reads the same as one that says no.
   */
  nativeStatus: 'available' | 'unavailable';
  manufacturer: string | null;
  model: string | null;
  sdk: number | null;
  batteryPercent: number | null;
  powerSave: boolean | null;
  batteryOptimizationExempt: boolean | null;
  backgroundRestricted: boolean | null;
  recordingServiceRunning: boolean | null;
  lowMemoryKillReportSupported: boolean | null;
  exits: ExitReport[];
}

interface ExitReport {
  timestamp: number | null;
  reason: number | null;
  status: number | null;
  importance: number | null;
  pssKb: number | null;
  rssKb: number | null;
}

/**
 * `canAskAgain` exists only where an answer came. 'unknown' means an answer with an unfamiliar
 * status, 'unavailable' means no answer.
 */
type PermissionReport =
  | { status: 'granted' | 'denied' | 'undetermined' | 'unknown'; canAskAgain: boolean }
  | { status: 'unavailable' };

const MAX_EXITS = 8;

/**
 * Zero is a value and stays; -1, NaN and Infinity become null.
 */
const number = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : null;
/**
 * Line breaks and tabs each become one space before the cut, so a text stays on one line of at
 * most 100 characters.
 */
const text = (value: unknown) =>
  typeof value === 'string' ? value.replace(/[\r\n\t]/g, ' ').slice(0, 100) : null;
/**
 * Null keeps "not told" apart from false, so 1 or 'true' must not be converted.
 */
const flag = (value: unknown) => (typeof value === 'boolean' ? value : null);

function exitOf(value: unknown): ExitReport {
  const { timestamp, reason, status, importance, pssKb, rssKb } = fieldsOf(value);
  return {
    timestamp: number(timestamp),
    reason: number(reason),
    status: number(status),
    importance: number(importance),
    pssKb: number(pssKb),
    rssKb: number(rssKb),
  };
}

/** Keeps of the native module's two answers what a report may hold, with exits since a time. */
export function sanitizeDeviceDiagnostics(
  installation: unknown,
  report: unknown,
  since: number,
): NativeDiagnostics {
  const { version, build } = fieldsOf(installation);
  const device = fieldsOf(report);
  // The cut comes before the filter by time, so entries after the eighth are not looked at, even
  // when earlier ones drop out.
  const exits = Array.isArray(device.exits) ? device.exits.slice(0, MAX_EXITS).map(exitOf) : [];
  // Upper end of the window for exits. Both ends are inclusive, and an exit without a usable
  // timestamp drops out.
  const now = wallTime();
  return {
    version: isVersion(version) ? String(version) : null,
    build: isBuild(build) ? String(build) : null,
    nativeStatus: device.available === true ? 'available' : 'unavailable',
    manufacturer: text(device.manufacturer),
    model: text(device.model),
    sdk: number(device.sdk),
    batteryPercent: number(device.batteryPercent),
    powerSave: flag(device.powerSave),
    batteryOptimizationExempt: flag(device.batteryOptimizationExempt),
    backgroundRestricted: flag(device.backgroundRestricted),
    recordingServiceRunning: flag(device.recordingServiceRunning),
    lowMemoryKillReportSupported: flag(device.lowMemoryKillReportSupported),
    exits: exits.filter(
      ({ timestamp }) => timestamp !== null && timestamp >= since && timestamp <= now,
    ),
  };
}

function permissionReport(permission: LocationPermission | null): PermissionReport {
  if (!permission) return { status: 'unavailable' };
  const { status, canAskAgain } = permission;
  const known = ['granted', 'denied', 'undetermined'].includes(status);
  return { status: known ? status : 'unknown', canAskAgain };
}

/** The answer, or null when the question fails or nobody answers in time. */
async function ask<Answer>(question: () => Promise<Answer>): Promise<Answer | null> {
  // The question is called inside the try, so one that throws before it returns a promise also
  // ends as null.
  try {
    // Without this await a rejection would go past the catch to the caller.
    return await diagnosticTimeout(question());
  } catch {
    return null;
  }
}

/** Never fails: what can't be found out stays empty. */
export async function getDeviceDiagnostics(since: number): Promise<DeviceDiagnostics> {
  // Promise.all rejects on the first failure, but `ask` has already turned failures into null.
  // Side by side, five silent answers cost one time limit instead of five.
  const [installation, report, foreground, background, servicesEnabled] = await Promise.all([
    ask(getInstallation),
    ask(() => getDiagnostics(since)),
    ask(getForegroundPermission),
    ask(getBackgroundPermission),
    ask(hasServicesEnabled),
  ]);
  return {
    capturedAt: wallTime(),
    platform: 'android',
    osVersion: deviceInfo.osVersion,
    ...sanitizeDeviceDiagnostics(installation, report, since),
    foregroundPermission: permissionReport(foreground),
    backgroundPermission: permissionReport(background),
    locationServicesEnabled: servicesEnabled,
  };
}
