import type { ErrorBoundaryProps } from 'expo-router';
import { useEffect } from 'react';

import { recordScreenError } from '@/lib/diagnostics/screenError';

import { ErrorView } from './ErrorView';

/** Takes the place of a screen that failed to draw, and leaves a trace of it in the journal. */
export function ErrorBoundary(props: ErrorBoundaryProps) {
  const { error } = props;
  useEffect(() => {
    void recordScreenError(error);
  }, [error]);
  return <ErrorView {...props} />;
}
