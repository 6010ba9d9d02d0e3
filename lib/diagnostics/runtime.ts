import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { wallTime } from '@/lib/platform/clock';
import { useSessionStore } from '@/lib/stores/sessionStore';

import type { DiagnosticData } from './events';
import { recordDiagnostic } from './journal';
import { uploadDiagnosticsIfConsented } from './upload';

/** The ride of the recording engine, if it is this account's. */
function currentRide(accountId: string): { sessionId: string | null; data: DiagnosticData } {
  const { ownerId, sessionId, isRecording, isPaused, points } = useSessionStore.getState();
  if (ownerId !== accountId) {
    return { sessionId: null, data: { isRecording: false, isPaused: false } };
  }
  const lastPointAt = points.at(-1)?.timestamp;
  const age = lastPointAt !== undefined && {
    lastPointAt,
    pointAgeMs: Math.max(0, wallTime() - lastPointAt),
  };
  return { sessionId, data: { isRecording, isPaused, ...age } };
}

function capture(account: AccountGuard, event: 'app_open' | 'app_state'): void {
  if (!account.isCurrent()) return;
  const { sessionId, data } = currentRide(account.accountId);
  const state = getAppActivity();
  void recordDiagnostic(account.accountId, sessionId, event, { state, ...data });
}

function tryUpload(account: AccountGuard): void {
  uploadDiagnosticsIfConsented(account.accountId).catch(() => undefined);
}

/** The device is asked by a module of its own, which nobody needs at the start. */
async function noteVersion(account: AccountGuard): Promise<void> {
  const { getDeviceDiagnostics } = await import('./deviceDiagnostics');
  const { version, build } = await getDeviceDiagnostics(wallTime());
  if (!account.isCurrent()) return;
  await recordDiagnostic(account.accountId, null, 'app_open', {
    ...(version !== null && { version }),
    ...(build !== null && { build }),
  });
}

function startForAccount(account: AccountGuard): () => void {
  capture(account, 'app_open');
  tryUpload(account);
  noteVersion(account).catch(() => undefined);
  return subscribeAppActivity((activity) => {
    capture(account, 'app_state');
    if (activity === 'active' && account.isCurrent()) tryUpload(account);
  });
}

/** Notes when the app opens, leaves and comes back, for whoever is signed in. */
export function startDiagnosticsRuntime(): () => void {
  let stopAccount: (() => void) | null = null;
  const follow = () => {
    stopAccount?.();
    stopAccount = getSocialAuthIdentity() ? startForAccount(captureAccount()) : null;
  };
  const unsubscribe = subscribeSocialAuthIdentity(follow);
  follow();
  return () => {
    unsubscribe();
    stopAccount?.();
  };
}
