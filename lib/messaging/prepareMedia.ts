import { readToken } from '@/lib/account/asAccount';
import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { fieldsOf } from '@/lib/backend/record';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from '@/lib/config/settings';
import { fileSize, readBytes } from '@/lib/platform/files';

import { errorCode } from './messagingErrors';
import { messengerRPC, refArgs } from './messengerApi';
import { messengerStorage, type MediaFile, type MessengerOutboxItem } from './outbox';
import { uploadAddress, uploadResumable } from './uploadResumable';

const UPLOAD_ENDPOINT = `${SUPABASE_URL}/storage/v1/upload/resumable`;

/** How far the server is with a file. */
interface MediaState {
  /** "uploading", "ready", "rejected", "cancelled", or a word for "still being checked". */
  state: string;
  source_key: string;
  error: string;
}

function parseState(value: unknown): MediaState {
  const { state, source_key: key, error } = fieldsOf(value);
  if (typeof state !== 'string') throw new Error('invalid_answer');
  return { state, source_key: String(key ?? ''), error: String(error ?? '') };
}

function register(item: MessengerOutboxItem, file: MediaFile): Promise<MediaState> {
  const args = {
    ...refArgs(item.context),
    p_attachment_id: file.id,
    p_media_kind: file.kind,
    p_mime: file.mime,
    p_bytes: file.bytes,
    p_expected_owner: item.owner,
  };
  return messengerRPC('messenger_media_register', args, parseState);
}

function finalize(item: MessengerOutboxItem, file: MediaFile): Promise<MediaState> {
  const args = { p_attachment_id: file.id, p_expected_owner: item.owner };
  return messengerRPC('messenger_media_finalize', args, parseState);
}

/** An earlier attempt may have brought all bytes, and only the answer was lost. */
async function finishEarlierUpload(
  item: MessengerOutboxItem,
  file: MediaFile,
): Promise<MediaState | null> {
  try {
    return await finalize(item, file);
  } catch (error) {
    if (errorCode(error) === 'upload_incomplete') return null;
    throw error;
  }
}

function assertAccepted({ state, error }: MediaState): void {
  if (state === 'rejected' || state === 'cancelled') throw new Error(error || 'media_rejected');
}

async function upload(
  file: MediaFile,
  objectKey: string,
  account: AccountGuard,
  isCurrent: () => boolean,
  persist: (fields: Partial<MediaFile>) => Promise<void>,
): Promise<void> {
  if ((await fileSize(file.uri)) === 0) throw new Error('local_media_missing');
  await uploadResumable({
    endpoint: UPLOAD_ENDPOINT,
    bytes: file.bytes,
    mime: file.mime,
    objectKey,
    // The app may have moved to another server since the upload began.
    uploadUrl: (file.uploadUrl && uploadAddress(file.uploadUrl, UPLOAD_ENDPOINT)) || undefined,
    current: isCurrent,
    headers: async () => ({
      Authorization: `Bearer ${await readToken(account)}`,
      apikey: SUPABASE_ANON_KEY,
    }),
    read: (offset, length) => readBytes(file.uri, offset, length),
    persist: (uploadUrl, uploaded) => persist({ uploadUrl, uploaded, state: 'uploading' }),
  });
}

/**
 * Brings the files of a message to the server, one after another. Each step is kept in the outbox,
 * so that the next attempt goes on from there.
 */
export async function prepareMedia(
  item: MessengerOutboxItem,
  isCurrent: () => boolean,
  changed: () => void,
): Promise<MessengerOutboxItem> {
  let prepared = item;
  const assertCurrent = () => {
    if (!isCurrent()) throw new Error('account_changed');
  };
  for (const file of item.files) {
    assertCurrent();
    if (file.state === 'ready') continue;
    const account = captureAccount(item.owner);
    const persist = async (fields: Partial<MediaFile>) => {
      assertCurrent();
      const files = prepared.files.map((other) =>
        other.id === file.id ? { ...other, ...fields } : other,
      );
      prepared = { ...prepared, files, error: '' };
      await messengerStorage.put(prepared);
      changed();
    };

    let media = await register(item, file);
    assertAccepted(media);
    if (media.state === 'uploading') {
      const finished = await finishEarlierUpload(item, file);
      if (!finished) await upload(file, media.source_key, account, isCurrent, persist);
      media = finished ?? (await finalize(item, file));
      assertAccepted(media);
    }
    await persist({
      state: media.state === 'ready' ? 'ready' : 'validating',
      uploaded: file.bytes,
    });
  }
  if (prepared.files.some(({ state }) => state !== 'ready')) {
    throw new Error('media_processing_pending');
  }
  return prepared;
}
