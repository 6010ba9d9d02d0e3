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
