import { requireOptionalNativeModule } from 'expo';

export interface InstallationInfo {
  platform: string;
  applicationId: string;
  version: string;
  build: string;
  debug: boolean;
  /** The package name of the app that installed this one. */
  installer: string | null;
}

export interface ProcessExit {
  timestamp: number;
  reason: number;
  status: number;
  importance: number;
  pssKb: number;
  rssKb: number;
}

export interface DeviceReport {
  available: boolean;
  manufacturer: string | null;
  model: string | null;
  sdk: number;
  batteryPercent: number | null;
  powerSave: boolean | null;
  batteryOptimizationExempt: boolean | null;
  backgroundRestricted: boolean | null;
  recordingServiceRunning: boolean | null;
  lowMemoryKillReportSupported: boolean | null;
  exits: ProcessExit[];
}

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
