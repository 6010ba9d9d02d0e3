/*
 * Turns the location updates for the background task on and off, and mirrors a start in the
 * recording state as starting, then running or unavailable. Importing the task's name also runs
 * the module that defines the task. A failed start is logged, recorded as a diagnostic and thrown
 * on, so the caller learns of it as well as the screen.
 */
import { GPS_CONFIG } from '@/lib/config/gps';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { recordGpsDiagnostic } from '@/lib/diagnostics/gpsDiagnostics';
import { getAppActivity } from '@/lib/platform/appState';
import {
  hasBackgroundUpdates,
  startBackgroundUpdates,
  stopBackgroundUpdates,
} from '@/lib/platform/location';

import { BACKGROUND_TASK } from './backgroundTask';
import { useRecordingGps } from './recordingGps';
import { confirmRecordingService } from './recordingService';
import { TrackingError } from './trackingError';

export async function stopBackgroundTracking(): Promise<void> {
  if (await hasBackgroundUpdates(BACKGROUND_TASK)) await stopBackgroundUpdates(BACKGROUND_TASK);
}

async function start(): Promise<void> {
  if (getAppActivity() !== 'active') {
    throw new TrackingError(
      'FOREGROUND_START_NOT_ALLOWED',
      'Откройте приложение, чтобы запустить фоновую запись.',
    );
  }
  // Updates that still run from an earlier start end first, so the ones below begin with these
  // options.
  await stopBackgroundTracking();
  await startBackgroundUpdates(BACKGROUND_TASK, {
    accuracy: 'navigation',
    timeIntervalMs: GPS_CONFIG.timeInterval,
    distanceIntervalM: GPS_CONFIG.distanceInterval,
    deliveryIntervalMs: GPS_CONFIG.deliveryInterval,
    notificationTitle: 'Запись заезда',
    notificationBody: 'GPS-трек записывается',
    notificationColor: '#FF4500',
  });
  // The start call returning is not enough: only a confirmed service lets the state become
  // running.
  if (!(await confirmRecordingService())) {
    throw new TrackingError(
      'FOREGROUND_SERVICE_NOT_RUNNING',
      'Не удалось включить фоновую запись. Повторите запуск в открытом приложении.',
    );
  }
}

/** Lets the system deliver fixes with the screen off, through a service that it keeps alive. */
export async function startBackgroundTracking(sessionId: string | null): Promise<void> {
  useRecordingGps.setState({ background: 'starting' });
  try {
    await start();
  } catch (error) {
    console.warn('[GPS] Background tracking unavailable:', error);
    useRecordingGps.setState({ background: 'unavailable' });
    // Not awaited, so writing the diagnostic doesn't hold back the error.
    void recordGpsDiagnostic(sessionId, 'gps_unavailable', diagnosticError(error));
    throw error;
  }
  useRecordingGps.setState({ background: 'running' });
  void recordGpsDiagnostic(sessionId, 'gps_running');
}
