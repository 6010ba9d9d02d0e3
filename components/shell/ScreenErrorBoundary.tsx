import type { ErrorBoundaryProps } from 'expo-router';
import { useEffect } from 'react';

import { getSocialAuthIdentity } from '@/lib/account/identity';

import { ErrorView } from './ErrorView';

async function recordScreenError(error: Error): Promise<void> {
  const identity = getSocialAuthIdentity();
  if (!identity) return;
  const [{ recordDiagnostic }, { diagnosticError }] = await Promise.all([
    import('@/lib/diagnostics/journal'),
    import('@/lib/diagnostics/diagnosticError'),
  ]);
  await recordDiagnostic(identity, null, 'screen_error', diagnosticError(error));
}

/** Takes the place of a screen that failed to draw, and leaves a trace of it in the journal. */
export function ErrorBoundary(props: ErrorBoundaryProps) {
  const { error } = props;
  useEffect(() => {
    recordScreenError(error).catch(() => {});
  }, [error]);
  return <ErrorView {...props} />;
}
