import { getLocalSession } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';

import { diagnosticId, type DiagnosticData, type DiagnosticEventName } from './events';
import { recordDiagnostic } from './journal';

const MAX_LOOKUPS = 8;
const SAMPLE_MS = 30_000;
const MAX_SAMPLED = 16;

let lookups = 0;
const sampled = new Map<string, number>();

/** Writes an event down for a ride whose owner only the ride database knows. Never fails. */
export async function recordGpsDiagnostic(
  sessionId: string | null,
  event: DiagnosticEventName,
  data?: DiagnosticData,
): Promise<void> {
  const rideId = diagnosticId(sessionId);
  if (!rideId || lookups >= MAX_LOOKUPS) return;
  lookups += 1;
  try {
    const ownerId = (await getLocalSession(rideId))?.ownerId;
    if (ownerId) await recordDiagnostic(ownerId, rideId, event, data);
  } catch {
    // A ride that can't be read has worse troubles than a missing note.
  } finally {
    lookups -= 1;
  }
}

/** Notes how GPS is doing, at most every 30 s for each ride and channel. */
export function sampleGpsDiagnostic(
  sessionId: string | null,
  channel: 'foreground' | 'background',
  fix: { timestamp: number; accuracy: number | null },
  accepted: boolean,
  pointCount = 1,
): void {
  if (!diagnosticId(sessionId)) return;
  const key = `${sessionId}:${channel}`;
  const now = wallTime();
  if (isRecent(sampled.get(key) ?? -Infinity, SAMPLE_MS)) return;
  sampled.set(key, now);
  const [oldest] = sampled.keys();
  if (sampled.size > MAX_SAMPLED && oldest !== undefined) sampled.delete(oldest);
  void recordGpsDiagnostic(sessionId, 'gps_sample', {
    channel,
    accepted,
    pointCount,
    lastPointAt: fix.timestamp,
    pointAgeMs: Math.max(0, now - fix.timestamp),
    ...(fix.accuracy !== null && { accuracyM: fix.accuracy }),
  });
}
