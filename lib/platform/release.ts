import { requireOptionalNativeModule } from 'expo';

import type { DeviceReport, InstallationInfo } from './release.types';

export type * from './release.types';

interface ReleaseModule {
  getInstallation(): Promise<InstallationInfo>;
  getDiagnostics(sinceMs: number): Promise<DeviceReport>;
  isRecordingServiceRunning(): Promise<boolean>;
}

/** Looked up at each use: a development build may come without the app's own modules. */
function findModule(): ReleaseModule | null {
  return requireOptionalNativeModule<ReleaseModule>('VelqRelease');
}

/** How this copy of the app was installed; null when the system can't be asked. */
export async function getInstallation(): Promise<InstallationInfo | null> {
  return (await findModule()?.getInstallation()) ?? null;
}

/** Facts about the device that explain a broken recording, with the app's exits since a time. */
export async function getDiagnostics(sinceMs: number): Promise<DeviceReport | null> {
  return (await findModule()?.getDiagnostics(sinceMs)) ?? null;
}

/** Whether the foreground service that carries background location really runs. */
export async function isRecordingServiceRunning(): Promise<boolean> {
  return (await findModule()?.isRecordingServiceRunning()) ?? false;
}
