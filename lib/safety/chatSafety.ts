import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { supabase } from '@/lib/backend/client';
import { isRefreshRefused } from '@/lib/backend/refusals';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { retryDelay } from '@/lib/messaging/messagingErrors';
import { requireAccount } from '@/lib/social/requireAccount';

/*
 * What an account may do among other riders, complaints and their moderation. All calls fail with "unauthorized" when the account changes on the way, also
 * if the backend has answered.
 */

/** The community terms that this build shows and accepts. */
export const CHAT_TERMS_VERSION = '2026-09-06';

export interface ChatState {
  enabled: boolean;
  terms_accepted: boolean;
  /** The terms in force on the server. */
  terms_version: string;
  phone_verified: boolean;
  account_deletion_pending: boolean;
  suspended: boolean;
  is_moderator: boolean;
}

export type ReportTarget =
  'profile' | 'dm_message' | 'event_message' | 'club_message' | 'guide_profile' | 'guide_program';

export interface ModerationReport {
  id: string;
  created_at: string;
  reason: string;
  target_type: ReportTarget;
  snapshot: unknown;
  evidence_missing: boolean;
  details: string;
  status: 'open' | 'resolved';
  action: string | null;
  moderator_note: string | null;
}

type ModerationAction = 'dismiss' | 'remove_content' | 'suspend_user';

const CACHE_KEY = 'safety';

export function captureAccountOrRefuse(): AccountGuard {
  try {
    return captureAccount();
  } catch {
    throw new Error('unauthorized');
  }
}

export async function callSafety(name: string, parameters: object = {}): Promise<unknown> {
  const account = captureAccountOrRefuse();
  await requireAccount(account.accountId);
  const { data, error } = await supabase.rpc(name, parameters);
  if (!account.isCurrent()) throw new Error('unauthorized');
  if (error) throw error;
  return data;
}

/** Without a network an expired session can't be renewed, which proves nothing about its owner. */
async function isSessionUnknown(): Promise<boolean> {
  const { error } = await supabase.auth.getSession();
  return error !== null && !isRefreshRefused(error);
}

/** Falls back to the last known state while the backend can't be reached. */
export async function getChatState(): Promise<ChatState> {
  const account = captureAccountOrRefuse();
  try {
    const state = (await callSafety('chat_get_state')) as ChatState;
    await saveCache(account.accountId, CACHE_KEY, state);
    if (!account.isCurrent()) throw new Error('unauthorized');
    return state;
  } catch (error) {
    const isTransient = retryDelay(error) !== null || (await isSessionUnknown());
    const known = isTransient ? await readCache(account.accountId, CACHE_KEY) : null;
    if (known && account.isCurrent()) return known as ChatState;
    throw error;
  }
}

export async function acceptChatTerms(p_version: string): Promise<ChatState> {
  await callSafety('chat_accept_terms', { p_version });
  return getChatState();
}

/** Answers the reference under which the complaint is registered. */
export async function reportContent(
  p_target_type: ReportTarget,
  p_target_id: string,
  p_reason: string,
  p_details = '',
): Promise<string> {
  const report = { p_target_type, p_target_id, p_reason, p_details };
  return (await callSafety('chat_report', report)) as string;
}

export async function listModeration(
  p_status: 'open' | 'resolved' = 'open',
  p_limit = 50,
): Promise<ModerationReport[]> {
  return (await callSafety('chat_moderation_queue', { p_status, p_limit })) as ModerationReport[];
}

export async function moderateReport(
  p_report_id: string,
  p_action: ModerationAction,
  p_note: string,
): Promise<void> {
  await callSafety('chat_moderate', { p_report_id, p_action, p_note });
}
