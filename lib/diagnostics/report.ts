import { wallTime } from '@/lib/platform/clock';

import { getDeviceDiagnostics, type DeviceDiagnostics } from './deviceDiagnostics';
import { diagnosticTimeout } from './diagnosticTimeout';
import { MAX_AGE_MS, readDiagnostics, type DiagnosticEvent } from './journal';

export interface DiagnosticReport {
  format: 'velq-diagnostics-v1';
  /** ISO-8601 in UTC. */
  exportedAt: string;
  ownerId: string;
  device: DeviceDiagnostics;
  /** Oldest first. */
  events: DiagnosticEvent[];
  /** On this device since the app started. */
  lostEvents: number;
  notes: string[];
}

const NOTES = [
  'Журнал событий VELQ; координаты и исходные тексты ошибок не включены.',
  'Отсутствие события не доказывает отсутствие сбоя.',
  'Системная причина UNKNOWN или SIGKILL не доказывает энергосбережение.',
];

/** One account's journal beside the state of its device. Fails with a message for the rider. */
export async function buildDiagnosticReport(ownerId: string): Promise<DiagnosticReport> {
  const { events, lostEvents } = await diagnosticTimeout(readDiagnostics(ownerId));
  const now = wallTime();
  const since = Math.max(events[0]?.at ?? now, now - MAX_AGE_MS);
  const device = await getDeviceDiagnostics(since);
  return {
    format: 'velq-diagnostics-v1',
    exportedAt: new Date(wallTime()).toISOString(),
    ownerId,
    device,
    events,
    lostEvents,
    notes: NOTES,
  };
}
