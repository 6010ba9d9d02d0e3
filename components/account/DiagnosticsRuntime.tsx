import { useEffect } from 'react';

import { startDiagnosticsRuntime } from '@/lib/diagnostics/runtime';

export function DiagnosticsRuntime() {
  useEffect(startDiagnosticsRuntime, []);
  return null;
}
