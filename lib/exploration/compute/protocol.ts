import type { RuntimeMessage } from '@/lib/platform/backgroundRuntime.types';

export type ComputeOperation = 'catalog-start' | 'catalog-append' | 'derive' | 'snapshot' | 'mask';

/**
 * `payload` is JSON; a long one is empty here, and its text went ahead in parts. The keys are 0 when no
 * catalog and no such text is meant.
 */
export interface ComputeRequest extends RuntimeMessage {
  id: number;
  operation: ComputeOperation;
  payload: string;
  catalogKey: number;
  textKey: number;
}

/** Null: the request that the text was for won't come. */
export interface ComputeTextPart extends RuntimeMessage {
  textKey: number;
  part: string | null;
}

/** Takes back a request that is being worked on. */
export interface ComputeCancellation extends RuntimeMessage {
  cancel: number;
}

/** A long result goes ahead of its reply in parts. */
export interface ComputeResultPart extends RuntimeMessage {
  id: number;
  part: string;
}

/** Either a result, as JSON, or the last part of one, or an error. */
export interface ComputeReply extends RuntimeMessage {
  id: number;
  result: string | null;
  error: string | null;
}

export const COMPUTE_CANCELLED = 'exploration_compute_cancelled';
export const COMPUTE_FAILED = 'exploration_compute_failed';
export const COMPUTE_UNAVAILABLE = 'exploration_compute_unavailable';
export const CATALOG_MISSING = 'exploration_compute_catalog_missing';
