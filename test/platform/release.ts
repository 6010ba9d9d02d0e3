/*
 * Answers questions about the installation, the diagnostics and the recording service from state
 * that `setRelease` changes. Unless told otherwise, the service's state follows the background
 * updates of the location module.
 */
import type { DeviceReport, InstallationInfo } from '@/lib/platform/release';
import { onDevice } from '@/test/device';

import { backgroundUpdates } from './location';

const state = onDevice('release', () => ({
  installation: {
    platform: 'android',
    applicationId: 'com.velq.app',
    version: '1.0.0',
    build: '1',
    debug: false,
    installer: null,
  } as InstallationInfo | null,
  diagnostics: null as DeviceReport | null,
  /** Null: the service runs while background location updates do. */
  isServiceRunning: null as boolean | null,
}));

export async function getInstallation(): Promise<InstallationInfo | null> {
  return state().installation;
}

export async function getDiagnostics(_sinceMs: number): Promise<DeviceReport | null> {
  return state().diagnostics;
}

export async function isRecordingServiceRunning(): Promise<boolean> {
  // Just null falls through to the updates: a set `false` reports a stopped service even while
  // updates are registered.
  return state().isServiceRunning ?? backgroundUpdates().size > 0;
}

export function setRelease(changes: Partial<ReturnType<typeof state>>): void {
  Object.assign(state(), changes);
}
