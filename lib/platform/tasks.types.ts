import type { Fix } from './location.types';

export interface LocationTaskBatch {
  fixes: Fix[];
  error: { code: string | number; message: string } | null;
}
