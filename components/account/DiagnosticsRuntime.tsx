import { useEffect } from 'react';

import { startDiagnosticsRuntime } from '@/lib/diagnostics/runtime';

/** Draws nothing: mounted with the app's screens, it notes when the app opens and comes back. */
export function DiagnosticsRuntime() {
  useEffect(startDiagnosticsRuntime, []);
  return null;
}
