import { errorMessage } from '@/lib/backend/errorMessage';
import { supabase } from '@/lib/backend/client';
import { isRecord, type Fields } from '@/lib/backend/record';

import { UPLOAD_ENCODING, UPLOAD_PROTOCOL, type UploadManifest } from './uploadFormat';
import type { UploadProof } from './uploadQueue';
import type { UploadChunk } from './uploadSnapshot';

/** Runs a step of a ride's upload: renews the ride's lease first and gives the step 30 s. */
export type SyncRequest = <Result>(
  step: (signal: AbortSignal) => Result | PromiseLike<Result>,
) => Promise<Result>;

/** The upload that this device has stored for a ride, with its parsed manifest. */
export interface StoredUpload {
  accountId: string;
  sessionId: string;
  uploadId: string;
  manifestText: string;
  manifestSha256: string;
  manifest: UploadManifest;
}

/** An answer about the upload. With a proof, the server has published the ride. */
export interface UploadStatus {
  proof: UploadProof | null;
  /** Only in answers to `readStatus`. */
  chunks?: unknown;
  next_cursor?: unknown;
}

const STATUS_PAGE = 100;
const UNDER_WAY = new Set<unknown>(['receiving', 'ready', 'validating', 'materializing']);

/** Refusals that tomorrow's try would meet again. */
const BLOCKING_CODES = new Set([
  'snapshot_missing',
  'snapshot_conflict',
  'manifest_conflict',
  'manifest_hash_mismatch',
  'chunk_conflict',
  'invalid_manifest',
  'invalid_chunk_plan',
  'invalid_chunk_index',
  'invalid_tuple',
  'invalid_timestamp',
  'invalid_motorcycle',
  'session_deleted',
  'upload_not_receiving',
  'invalid_chunk',
  'invalid_format',
  'invalid_payload',
  'protocol_mismatch',
  'invalid_digest',
  'limit_exceeded',
  'upload_conflict',
  'session_protocol_locked',
  'blocked',
  'cancelled',
]);

/** The code for which the ride must not be tried again, or null when a later try may succeed. */
export function uploadBlockedCode(error: unknown): string | null {
  const message = errorMessage(error);
  return BLOCKING_CODES.has(message) ? message : null;
}

function fieldsOf(value: unknown): Fields {
  if (!isRecord(value)) throw new Error('invalid_upload_response');
  return value;
}

async function call(procedure: string, parameters: Fields, signal: AbortSignal): Promise<unknown> {
  const { data, error } = await supabase.rpc(procedure, parameters).abortSignal(signal);
  if (error) throw error;
  return data;
}

/** Whether the server takes new rides in this form. One that doesn't know the question doesn't. */
export async function supportsUploads(request: SyncRequest): Promise<boolean> {
  const procedure = 'session_upload_capabilities_v2';
  let answer: unknown;
  try {
    answer = await request((signal) => call(procedure, {}, signal));
  } catch (error) {
    const { code } = (error ?? {}) as { code?: unknown };
    if (code === 'PGRST202' && errorMessage(error).includes(procedure)) return false;
    throw error;
  }
  const { protocol, encoding, accepting_new: accepting } = fieldsOf(answer);
  if (
    protocol !== UPLOAD_PROTOCOL ||
    encoding !== UPLOAD_ENCODING ||
    typeof accepting !== 'boolean'
  ) {
    throw new Error('invalid_upload_capabilities');
  }
  return accepting;
}

/** Announces the ride. Repeating it with the same texts goes on with the same upload. */
export async function beginUpload(
  upload: StoredUpload,
  signal: AbortSignal,
): Promise<UploadStatus> {
  const answer = await call(
    'session_upload_begin_v2',
    {
      p_expected_owner: upload.accountId,
      p_upload_id: upload.uploadId,
      p_manifest_text: upload.manifestText,
      p_manifest_sha256: upload.manifestSha256,
    },
    signal,
  );
  return inspect(answer, upload);
}

export async function putChunk(
  upload: StoredUpload,
  chunk: UploadChunk,
  signal: AbortSignal,
): Promise<UploadStatus> {
  const answer = await call(
    'session_upload_put_chunk_v2',
    {
      p_expected_owner: upload.accountId,
      p_upload_id: upload.uploadId,
      p_chunk_index: chunk.index,
      p_payload_text: chunk.payloadText,
      p_sha256: chunk.sha256,
    },
    signal,
  );
  return inspect(answer, upload);
}

/** The state of the chunks after `cursor`; -1 reads from the first. */
export async function readStatus(
  upload: StoredUpload,
  cursor: number,
  signal: AbortSignal,
): Promise<UploadStatus> {
  const answer = await call(
    'session_upload_status_v2',
    {
      p_expected_owner: upload.accountId,
      p_upload_id: upload.uploadId,
      p_after_chunk: cursor,
      p_limit: STATUS_PAGE,
    },
    signal,
  );
  return inspect(answer, upload);
}

/** Makes sure that the answer is about this very upload, and whether the ride is in place. */
function inspect(answer: unknown, upload: StoredUpload): UploadStatus {
  const fields = fieldsOf(answer);
  if (
    fields.upload_id !== upload.uploadId ||
    fields.session_id !== upload.sessionId ||
    fields.manifest_sha256 !== upload.manifestSha256
  ) {
    throw new Error('snapshot_conflict');
  }
  const { status, chunks, next_cursor } = fields;
  if (status === 'blocked' || status === 'cancelled') throw new Error(status);
  if (UNDER_WAY.has(status)) return { proof: null, chunks, next_cursor };
  if (status !== 'published') throw new Error('invalid_upload_response');

  const receipt = fieldsOf(fields.receipt);
  if (
    receipt.session_id !== upload.sessionId ||
    receipt.manifest_sha256 !== upload.manifestSha256 ||
    receipt.point_count !== upload.manifest.point_count ||
    (receipt.result_status !== 'completed' && receipt.result_status !== 'invalid') ||
    typeof receipt.published_at !== 'string'
  ) {
    throw new Error('snapshot_conflict');
  }
  return { proof: { uploadId: upload.uploadId, manifestSha256: upload.manifestSha256 } };
}
