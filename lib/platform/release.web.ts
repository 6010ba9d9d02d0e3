import { areBackgroundUpdatesRunning } from './location';
import type { DeviceReport, InstallationInfo } from './release.types';

export type * from './release.types';

/** The web build isn't installed. */
export async function getInstallation(): Promise<InstallationInfo | null> {
  return null;
}

export async function getDiagnostics(_sinceMs: number): Promise<DeviceReport | null> {
  return null;
}

/** The page itself stands in for the service. */
export async function isRecordingServiceRunning(): Promise<boolean> {
  return areBackgroundUpdatesRunning();
}
