import { captureAccount, UNAUTHORIZED, type AccountGuard } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { isRecord } from '@/lib/backend/record';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { retryDelay } from '@/lib/messaging/messagingErrors';

/*
 * What an account may do among other riders, complaints and their moderation. All calls fail with
 * "unauthorized" when the account changes on the way, also if the backend has answered.
 */

/** The community terms that this build shows and accepts. */
export const CHAT_TERMS_VERSION = '2026-09-06';

const FLAGS = [
  'enabled',
  'terms_accepted',
  'phone_verified',
  'account_deletion_pending',
  'suspended',
  'is_moderator',
] as const;

export interface ChatState extends Record<(typeof FLAGS)[number], boolean> {
  /** The terms in force on the server. */
  terms_version: string;
}

/** What riders can complain about. */
export type ReportedKind =
  'profile' | 'dm_message' | 'event_message' | 'club_message' | 'guide_profile' | 'guide_program';

export interface ModerationReport {
  id: string;
  created_at: string;
  reason: string;
  target_type: ReportedKind | 'comment';
  /** What was reported, as it read then. */
  snapshot: string;
  evidence_missing: boolean;
  details: string;
  status: 'open' | 'resolved';
  action: string | null;
  moderator_note: string | null;
}

/** What a moderator can do about a complaint. */
export type ModerationAction = 'dismiss' | 'remove_content' | 'suspend_user';

const CACHE_KEY = 'safety';

export function captureAccountOrRefuse(): AccountGuard {
  return captureAccount(undefined, UNAUTHORIZED);
}

function refuseAnswer(): never {
  throw new Error('invalid_safety_answer');
}

export function callSafety<Result>(
  name: string,
  parameters: Record<string, unknown>,
  parse: (data: unknown) => Result,
): Promise<Result> {
  return callBackend(name, parameters, parse, { refusal: UNAUTHORIZED });
}

function parseChatState(data: unknown): ChatState {
  const isState =
    isRecord(data) &&
    typeof data.terms_version === 'string' &&
    FLAGS.every((flag) => typeof data[flag] === 'boolean');
  return isState ? (data as unknown as ChatState) : refuseAnswer();
}

/** The name under which the backend keeps a complaint or a request. */
export function parseReference(data: unknown): string {
  return typeof data === 'string' || typeof data === 'number' ? String(data) : refuseAnswer();
}

function parseReports(data: unknown): ModerationReport[] {
  const isList =
    Array.isArray(data) &&
    data.every((report) => isRecord(report) && typeof report.id === 'string');
  return isList ? (data as ModerationReport[]) : refuseAnswer();
}

/** Falls back to the last known state while the backend can't be reached. */
export async function getChatState(): Promise<ChatState> {
  const account = captureAccountOrRefuse();
  try {
    const state = await callSafety('chat_get_state', {}, parseChatState);
    await saveCache(account.accountId, CACHE_KEY, state);
    account.assertCurrent();
    return state;
  } catch (error) {
    const known = retryDelay(error) === null ? null : await readCache(account.accountId, CACHE_KEY);
    if (known && account.isCurrent()) return known as ChatState;
    throw error;
  }
}

export async function acceptChatTerms(p_version: string): Promise<ChatState> {
  await callSafety('chat_accept_terms', { p_version }, () => undefined);
  return getChatState();
}

/** Answers the reference under which the complaint is registered. */
export function reportContent(
  p_target_type: ReportedKind,
  p_target_id: string,
  p_reason: string,
  p_details = '',
): Promise<string> {
  const report = { p_target_type, p_target_id, p_reason, p_details };
  return callSafety('chat_report', report, parseReference);
}

export function listModeration(
  p_status: 'open' | 'resolved' = 'open',
  p_limit = 50,
): Promise<ModerationReport[]> {
  return callSafety('chat_moderation_queue', { p_status, p_limit }, parseReports);
}

export function moderateReport(
  p_report_id: string,
  p_action: ModerationAction,
  p_note: string,
): Promise<void> {
  return callSafety('chat_moderate', { p_report_id, p_action, p_note }, () => undefined);
}
