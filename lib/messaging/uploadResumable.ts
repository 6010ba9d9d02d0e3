import { after } from '@/lib/platform/clock';
import { parseUrl } from '@/lib/platform/url';

/*
 * The tus protocol, version 1.0.0: a file goes to the server in pieces, and after a lost connection
 * it goes on with the bytes that the server has.
 */

/** 6 MiB for each request. A slow line breaks a request off, but what has arrived stays. */
export const TUS_CHUNK = 6 * 1024 * 1024;
const REQUEST_TIMEOUT_MS = 60_000;

export interface ResumableUpload {
  endpoint: string;
  bytes: number;
  mime: string;
  objectKey: string;
  /** Of an upload that was begun earlier. */
  uploadUrl?: string;
  /** Whether the upload may go on: false once the account has changed. */
  current(): boolean;
  /** The rights for the next request. */
  headers(): Promise<Record<string, string>>;
  read(offset: number, length: number): Promise<Uint8Array<ArrayBuffer>>;
  persist(uploadUrl: string, uploaded: number): Promise<void>;
  request?: typeof fetch;
}

/** The full address, if it is one of the endpoint's: rights are sent nowhere else. */
export function uploadAddress(address: string, endpoint: string): string | null {
  const own = parseUrl(endpoint);
  const url = parseUrl(address, endpoint);
  const isInside =
    own !== null &&
    url?.origin === own.origin &&
    (url.pathname === own.pathname || url.pathname.startsWith(`${own.pathname}/`));
  return isInside ? url.href : null;
}

function offsetOf(response: Response): number {
  const offset = response.headers.get('Upload-Offset') ?? '';
  if (!/^\d+$/.test(offset)) throw new Error('invalid_upload_offset');
  return Number(offset);
}

function assertStatus(response: Response, isExpected: boolean): void {
  if (!isExpected) throw new Error(response.status === 403 ? 'forbidden' : 'upload_network_error');
}

function metadataOf({ objectKey, mime }: ResumableUpload): string {
  return Object.entries({
    bucketName: 'messenger-uploads',
    objectName: objectKey,
    contentType: mime,
    cacheControl: '0',
  })
    .map(([name, value]) => `${name} ${btoa(value)}`)
    .join(',');
}

async function send(
  upload: ResumableUpload,
  address: string,
  method: 'HEAD' | 'POST' | 'PATCH',
  headers: Record<string, string> = {},
  body?: Uint8Array<ArrayBuffer>,
): Promise<Response> {
  const assertCurrent = () => {
    if (!upload.current()) throw new Error('account_changed');
  };
  assertCurrent();
  const url = uploadAddress(address, upload.endpoint);
  if (!url) throw new Error('invalid_upload_url');
  const timeout = new AbortController();
  const stopTimer = after(REQUEST_TIMEOUT_MS, () => timeout.abort());
  try {
    const rights = await upload.headers();
    assertCurrent();
    const request = upload.request ?? fetch;
    return await request(url, {
      method,
      headers: { ...rights, 'Tus-Resumable': '1.0.0', ...headers },
      body,
      signal: timeout.signal,
      redirect: 'error',
      credentials: 'omit',
    });
  } finally {
    stopTimer();
  }
}

/** Where an earlier upload stands; null when the server no longer knows it. */
async function probe(upload: ResumableUpload, address: string): Promise<number | null> {
  const response = await send(upload, address, 'HEAD');
  if (response.status === 404 || response.status === 410) return null;
  assertStatus(response, response.ok);
  return offsetOf(response);
}

async function create(upload: ResumableUpload): Promise<string> {
  const response = await send(upload, upload.endpoint, 'POST', {
    'Upload-Length': String(upload.bytes),
    'Upload-Metadata': metadataOf(upload),
  });
  assertStatus(response, response.status === 201);
  const location = response.headers.get('Location');
  if (!location) throw new Error('invalid_upload_response');
  const address = parseUrl(location, upload.endpoint)?.href ?? location;
  await upload.persist(address, 0);
  return address;
}

/** Ends when the server has the whole file. */
export async function uploadResumable(upload: ResumableUpload): Promise<void> {
  const { bytes, uploadUrl, read, persist } = upload;
  const known = uploadUrl ? await probe(upload, uploadUrl) : null;
  const address = uploadUrl && known !== null ? uploadUrl : await create(upload);
  let offset = known ?? 0;
  if (!Number.isSafeInteger(offset) || offset > bytes) throw new Error('invalid_upload_offset');
  while (offset < bytes) {
    const chunk = await read(offset, Math.min(TUS_CHUNK, bytes - offset));
    if (chunk.length === 0) throw new Error('local_media_missing');
    const response = await send(
      upload,
      address,
      'PATCH',
      { 'Content-Type': 'application/offset+octet-stream', 'Upload-Offset': String(offset) },
      chunk,
    );
    assertStatus(response, response.status === 204);
    offset += chunk.length;
    if (offsetOf(response) !== offset) throw new Error('invalid_upload_offset');
    await persist(address, offset);
  }
}
