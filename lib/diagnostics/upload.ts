import { captureAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { fieldsOf } from '@/lib/backend/record';
import { wallTime } from '@/lib/platform/clock';
import { secureStore } from '@/lib/platform/secureStore';

import { diagnosticId } from './events';
import { buildDiagnosticReport } from './report';

/*
 * Sends an account's diagnostic report to support once a day, while the rider agrees to it. The
 * consent belongs to one account on one device.
 */

const DAY_MS = 86_400_000;
const MIN_GAP_MS = 900_000;
const MAX_ATTEMPTS = 3;
const REQUEST_MS = 10_000;

const consentKey = (ownerId: string) => `velq.diagnostics.auto.v1.${ownerId}`;
const stateKey = (ownerId: string) => `velq.diagnostics.auto-state.v1.${ownerId}`;

type UploadOutcome = 'disabled' | 'skipped' | 'uploaded' | 'failed';

/** Times are epoch milliseconds. */
interface UploadState {
  attemptedAt?: number;
  /** Since the last success, or since the first try of the day. */
  attempts?: number;
  uploadedAt?: number;
}

/** Grows when the consent ends; an upload that sees it grow writes nothing more. */
const generations = new Map<string, number>();
const requests = new Map<AbortController, string>();
const running = new Map<string, Promise<UploadOutcome>>();

const generationOf = (ownerId: string) => generations.get(ownerId) ?? 0;

function abortRequests(isMeant: (ownerId: string) => boolean): void {
  for (const [controller, ownerId] of requests) if (isMeant(ownerId)) controller.abort();
}

subscribeSocialAuthIdentity(() => abortRequests((ownerId) => ownerId !== getSocialAuthIdentity()));

function endConsent(ownerId: string): Promise<void>[] {
  generations.set(ownerId, generationOf(ownerId) + 1);
  abortRequests((owner) => owner === ownerId);
  return [consentKey(ownerId), stateKey(ownerId)].map((key) => secureStore.removeItem(key));
}

export async function getDiagnosticUploadConsent(ownerId: string): Promise<boolean> {
  if (!diagnosticId(ownerId)) return false;
  return (await secureStore.getItem(consentKey(ownerId))) === 'true';
}

export async function setDiagnosticUploadConsent(ownerId: string, enabled: boolean): Promise<void> {
  if (!diagnosticId(ownerId)) throw new Error('Недействительный аккаунт');
  if (enabled) await secureStore.setItem(consentKey(ownerId), 'true');
  else await Promise.all(endConsent(ownerId));
}

export async function purgeDiagnosticUpload(ownerId: string): Promise<void> {
  if (diagnosticId(ownerId)) await Promise.allSettled(endConsent(ownerId));
}

async function readState(ownerId: string): Promise<UploadState> {
  try {
    return fieldsOf(JSON.parse((await secureStore.getItem(stateKey(ownerId))) ?? '{}'));
  } catch {
    return {};
  }
}

function writeState(ownerId: string, state: UploadState): Promise<void> {
  return secureStore.setItem(stateKey(ownerId), JSON.stringify(state));
}

/** A phone whose clock was ahead for a while has left dates that lie in the future. */
function apart(now: number, time: number | undefined): number {
  return time === undefined ? Infinity : Math.abs(now - time);
}

function isDue({ uploadedAt, attemptedAt, attempts = 0 }: UploadState, now: number): boolean {
  if (apart(now, uploadedAt) < DAY_MS || apart(now, attemptedAt) < MIN_GAP_MS) return false;
  return attempts < MAX_ATTEMPTS || apart(now, attemptedAt) >= DAY_MS;
}

/** True when the backend took the report. */
async function submit(ownerId: string, report: object): Promise<boolean> {
  const controller = new AbortController();
  requests.set(controller, ownerId);
  try {
    return await callBackend(
      'diagnostic_report_submit',
      { p_expected_owner: ownerId, p_report: report },
      (answer) => fieldsOf(answer).accepted === true,
      { owner: ownerId, signal: controller.signal, timeoutMs: REQUEST_MS },
    );
  } finally {
    requests.delete(controller);
  }
}

async function upload(ownerId: string): Promise<UploadOutcome> {
  if (!(await getDiagnosticUploadConsent(ownerId))) return 'disabled';
  if (getSocialAuthIdentity() !== ownerId) throw new Error('Аккаунт изменился');
  const account = captureAccount(ownerId);
  const generation = generationOf(ownerId);
  const now = wallTime();
  const state = await readState(ownerId);
  if (!isDue(state, now)) return 'skipped';
  const isNewDay = apart(now, state.attemptedAt) >= DAY_MS;
  const attempts = isNewDay ? 1 : (state.attempts ?? 0) + 1;
  if (generationOf(ownerId) !== generation) return 'skipped';
  await writeState(ownerId, { attemptedAt: now, attempts });
  try {
    const { ownerId: _owner, ...report } = await buildDiagnosticReport(ownerId);
    account.assertCurrent();
    const agreed = await getDiagnosticUploadConsent(ownerId);
    account.assertCurrent();
    if (!agreed || generationOf(ownerId) !== generation) return 'skipped';
    const accepted = await submit(ownerId, report);
    account.assertCurrent();
    if (!accepted || generationOf(ownerId) !== generation) return 'skipped';
    await writeState(ownerId, { uploadedAt: now, attemptedAt: now, attempts: 0 });
    return 'uploaded';
  } catch {
    return 'failed';
  }
}

/** Sends a report if the rider agreed and one is due. Calls for one account share one run. */
export function uploadDiagnosticsIfConsented(ownerId: string): Promise<UploadOutcome> {
  const current = running.get(ownerId);
  if (current) return current;
  const started = upload(ownerId).finally(() => running.delete(ownerId));
  running.set(ownerId, started);
  return started;
}
