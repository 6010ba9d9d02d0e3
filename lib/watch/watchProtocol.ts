import { isRecord } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import type { WATCH_PROTOCOL } from '@/lib/heartRate/heartBatch';

/** How long before its end a command may be sent: an old one must not stop a later ride. */
export const COMMAND_TTL_MS = 12_000;

/** What the watch shows. Without an account or a ride, its texts are empty. */
export interface WatchStatus {
  version: typeof WATCH_PROTOCOL;
  /** Proves that a command was given for this account, in sight of this status. */
  token: string;
  ownerId: string;
  sessionId: string;
  phase: 'idle' | 'recording' | 'paused';
  /** Seconds. */
  elapsed: number;
  /** Metres. */
  distance: number;
  gps: 'stopped' | 'starting' | 'running' | 'unavailable';
  /** Epoch milliseconds. */
  updatedAt: number;
}

const ACTIONS = ['status', 'start', 'pause', 'resume', 'finish'] as const;

export interface WatchCommand {
  id: string;
  action: (typeof ACTIONS)[number];
  token: string;
  /** The ride that the watch shows. */
  sessionId: string;
  /** Epoch milliseconds. */
  expiresAt: number;
}

export type WatchReply =
  { ok: true; status: WatchStatus } | { ok: false; error: string; status?: WatchStatus };

/** Null unless every part of the command is sound. */
export function parseWatchCommand(value: unknown): WatchCommand | null {
  if (!isRecord(value)) return null;
  const isSound =
    isUuid(value.id) &&
    ACTIONS.some((action) => action === value.action) &&
    typeof value.token === 'string' &&
    typeof value.sessionId === 'string' &&
    Number.isFinite(value.expiresAt);
  return isSound ? (value as unknown as WatchCommand) : null;
}
