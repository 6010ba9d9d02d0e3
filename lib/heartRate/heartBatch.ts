import { isUuid } from '@/lib/backend/uuid';

/** The version of what the watch app and this one say to each other. */
export const WATCH_PROTOCOL = 1;

export interface HeartSample {
  /** Epoch milliseconds. */
  timestamp: number;
  bpm: number;
}

/** Heart rates that the watch measured during a ride; acknowledged by `id`. */
export interface HeartBatch {
  version: typeof WATCH_PROTOCOL;
  kind: 'heart';
  id: string;
  ownerId: string;
  sessionId: string;
  samples: HeartSample[];
}

const MOST_SAMPLES = 100;

function isSample(value: unknown): value is HeartSample {
  const { timestamp, bpm } = (value ?? {}) as Record<string, unknown>;
  return (
    Number.isSafeInteger(timestamp) &&
    (timestamp as number) > 0 &&
    typeof bpm === 'number' &&
    bpm >= 20 &&
    bpm <= 300
  );
}

/** Null unless every part of the batch is sound. */
export function parseHeartBatch(value: unknown): HeartBatch | null {
  if (typeof value !== 'object' || value === null) return null;
  const { version, kind, id, ownerId, sessionId, samples } = value as Record<string, unknown>;
  if (version !== WATCH_PROTOCOL || kind !== 'heart') return null;
  if (!isUuid(id) || !isUuid(ownerId) || !isUuid(sessionId)) return null;
  if (!Array.isArray(samples) || samples.length === 0 || samples.length > MOST_SAMPLES) return null;
  if (!samples.every(isSample)) return null;
  return {
    version,
    kind,
    id,
    ownerId,
    sessionId,
    samples: samples.map(({ timestamp, bpm }) => ({ timestamp, bpm })),
  };
}

/** What was measured within the given time, in order; of two at one instant, the later entry. */
export function boundHeartSamples(
  samples: readonly HeartSample[],
  from: number,
  to: number,
): HeartSample[] {
  const byTime = new Map(
    samples
      .filter(({ timestamp }) => timestamp >= from && timestamp <= to)
      .map((sample) => [sample.timestamp, sample]),
  );
  return [...byTime.values()].sort((a, b) => a.timestamp - b.timestamp);
}
