import { getSocialAuthIdentity } from '@/lib/account/identity';

/** Leaves a trace in the journal of what a screen couldn't show. Never fails. */
export async function recordScreenError(error: unknown): Promise<void> {
  const identity = getSocialAuthIdentity();
  if (!identity) return;
  try {
    const [{ recordDiagnostic }, { diagnosticError }] = await Promise.all([
      import('./journal'),
      import('./diagnosticError'),
    ]);
    await recordDiagnostic(identity, null, 'screen_error', diagnosticError(error));
  } catch {
    // The screen has enough trouble.
  }
}
