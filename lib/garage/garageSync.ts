import { captureAccount, whileAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { asAccount, readToken } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { isRecord, listOf } from '@/lib/backend/record';
import { screensFirst } from '@/lib/notifications/queryDeadline';
import { wallTime } from '@/lib/platform/clock';
import { instantOf } from '@/lib/time/calendar';
import { isRecent } from '@/lib/time/isRecent';

import { garageSyncText } from './garageErrors';
import type { GarageEvent } from './garageEvents';
import {
  countPendingGarageEvents,
  loadPendingGarageEvents,
  mergeRemoteGarageEvents,
} from './garageLog';
import { isStoredGarageEvent } from './validateGarageEvent';

const PAGE_SIZE = 200;
const PULL_INTERVAL_MS = 120_000;

interface GarageSyncResult {
  /** Events that the backend hasn't confirmed yet. */
  pending: number;
  /** A text for the rider. Whatever it says, nothing on this device is lost. */
  error: string | null;
}

interface Run {
  result: Promise<GarageSyncResult>;
  isWantedAgain: boolean;
}

const runs = new Map<string, Run>();

/** The last complete pull; another account, or the same one signed in anew, begins without one. */
let lastPull = { isSameAccount: () => false, atMs: 0 };

function confirmedEvent(row: unknown, accountId: string): GarageEvent {
  if (isRecord(row)) {
    const instant = typeof row.created_at === 'string' ? instantOf(row.created_at) : null;
    const event = {
      id: row.id,
      ownerId: row.owner_id,
      motorcycleId: row.motorcycle_id,
      kind: row.kind,
      payload: row.payload,
      createdAt: instant === null ? null : new Date(instant).toISOString(),
    };
    if (isStoredGarageEvent(event) && event.ownerId === accountId) return event;
  }
  throw new Error('garage_confirmation_invalid');
}

async function push(event: GarageEvent, { accountId, assertCurrent }: AccountGuard): Promise<void> {
  assertCurrent();
  const command = {
    p_event_id: event.id,
    p_motorcycle_id: event.motorcycleId,
    p_kind: event.kind,
    p_payload: event.payload,
    p_created_at: event.createdAt,
    p_expected_owner: accountId,
  };
  const parse = (row: unknown) => confirmedEvent(row, accountId);
  const confirmed = await callBackend('append_garage_event', command, parse, { owner: accountId });
  if (confirmed.id !== event.id) throw new Error('garage_confirmation_invalid');
  await mergeRemoteGarageEvents(accountId, [confirmed]);
}

/** Takes over the next page after `cursor`; null when it was the last. */
async function pullPage(
  cursor: string | null,
  { accountId, assertCurrent }: AccountGuard,
): Promise<string | null> {
  assertCurrent();
  let query = supabase
    .from('garage_events')
    .select('id, owner_id, motorcycle_id, kind, payload, created_at')
    .eq('owner_id', accountId)
    .order('id')
    .limit(PAGE_SIZE);
  if (cursor) query = query.gt('id', cursor);
  const parse = listOf((row) => confirmedEvent(row, accountId));
  const events = await asAccount(query, parse, { owner: accountId });
  const last = events.at(-1)?.id;
  if (!last) return null;
  // A page that doesn't move on would be asked for for ever.
  if (cursor && last <= cursor) throw new Error('garage_confirmation_invalid');
  await mergeRemoteGarageEvents(accountId, events);
  return events.length < PAGE_SIZE ? null : last;
}

async function pull(guard: AccountGuard): Promise<void> {
  await screensFirst();
  let cursor: string | null = null;
  do cursor = await pullPage(cursor, guard);
  while (cursor);
  guard.assertCurrent();
  lastPull = { isSameAccount: guard.isCurrent, atMs: wallTime() };
}

function isPullDue(): boolean {
  return !lastPull.isSameAccount() || !isRecent(lastPull.atMs, PULL_INTERVAL_MS);
}

/** One pass: sends what is pending, oldest first, then reads what other devices have sent. */
async function synchronize(accountId: string): Promise<void> {
  const guard = captureAccount(accountId);
  await readToken(guard);
  const pending = await loadPendingGarageEvents(accountId);
  for (const event of pending) await push(event, guard);
  if (pending.length > 0 || isPullDue()) await pull(guard);
  guard.assertCurrent();
}

async function attempt(accountId: string): Promise<GarageSyncResult> {
  let error: string | null = null;
  try {
    await synchronize(accountId);
  } catch (failure) {
    error = garageSyncText(failure);
  }
  try {
    return { pending: await countPendingGarageEvents(accountId), error };
  } catch (failure) {
    return { pending: 0, error: error ?? garageSyncText(failure) };
  }
}

async function runUntilDone(accountId: string, run: Run): Promise<GarageSyncResult> {
  for (;;) {
    run.isWantedAgain = false;
    const isSameAccount = whileAccount(accountId);
    const result = await attempt(accountId);
    const isOvertaken = !isSameAccount();
    const hasMore = result.error === null && result.pending > 0;
    const isCurrent = getSocialAuthIdentity() === accountId;
    if (run.isWantedAgain && isCurrent && (isOvertaken || hasMore)) continue;
    // Whoever calls from here on starts a run of its own.
    runs.delete(accountId);
    return result;
  }
}

/**
 * Makes this device's log and the backend's agree. Never fails. Callers during a run share it; when
 * they brought new events, it makes another pass.
 */
export function syncGarage(accountId: string): Promise<GarageSyncResult> {
  const current = runs.get(accountId);
  if (current) {
    current.isWantedAgain = true;
    return current.result;
  }
  const run: Run = { isWantedAgain: false, result: Promise.resolve({ pending: 0, error: null }) };
  runs.set(accountId, run);
  run.result = runUntilDone(accountId, run);
  return run.result;
}
