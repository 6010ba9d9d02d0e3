import { after, steadyTime } from '@/lib/platform/clock';
import { isRecordingServiceRunning } from '@/lib/platform/release';
import { withinTime } from '@/lib/platform/timeLimit';

const ANSWER_MS = 1000;
const CONFIRM_MS = 2000;
const PROBE_MS = 100;

/** Whether the service that records with the screen off runs; no answer counts as no. */
export function recordingServiceRunning(): Promise<boolean> {
  const answer = isRecordingServiceRunning().catch(() => false);
  return withinTime(ANSWER_MS, answer, () => false);
}

/**
 * The system starts the service some time after it was asked to, or not at all. The service always
 * has the last word: a phone that goes into a pocket right after the start stops all timers.
 */
export async function confirmRecordingService(): Promise<boolean> {
  const deadline = steadyTime() + CONFIRM_MS;
  while (!(await recordingServiceRunning())) {
    if (steadyTime() >= deadline) return false;
    await new Promise<void>((resolve) => {
      after(PROBE_MS, resolve);
    });
  }
  return true;
}
