import { request as openRequest } from 'node:http';

import { SUPABASE_ANON_KEY } from '@/lib/config/settings';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

import { uploadResumable, type ResumableUpload } from './uploadResumable';

const ENDPOINT = 'https://velq.test/storage/v1/upload/resumable';
const MIB = 1024 * 1024;

function uploadOf(bytes: number, more: Partial<ResumableUpload>): ResumableUpload {
  return {
    endpoint: ENDPOINT,
    bytes,
    mime: 'video/mp4',
    objectKey: 'film/source',
    current: () => true,
    headers: async () => ({}),
    read: async (_offset, length) => new Uint8Array(length),
    persist: async () => {},
    ...more,
  };
}

describe('over a line that breaks', () => {
  let backend: TestBackend;
  let olga: TestRider;
  beforeAll(async () => {
    backend = await startTestBackend({ port: 0 });
    olga = await backend.createRider('Ольга');
    await backend.db.exec(`
      create policy "Anything" on storage.objects to authenticated using (bucket_id = 'messenger-uploads')`);
  });
  afterAll(() => backend.close());

  /** Sends two MiB of a piece, and then the connection is gone. */
  function breakOff(address: string, init: RequestInit): Promise<never> {
    return new Promise((_resolve, reject) => {
      const body = init.body as Uint8Array;
      const headers = { ...(init.headers as object), 'Content-Length': body.length };
      const broken = openRequest(address, { method: 'PATCH', headers });
      broken.on('error', () => reject(new TypeError('fetch failed')));
      broken.write(body.subarray(0, 2 * MIB), () => setTimeout(() => broken.destroy(), 100));
    });
  }

  test('a film goes on with every byte that has arrived', async () => {
    const film = Buffer.from(Array.from({ length: 5 * MIB }, (_, index) => index % 251));
    let breaks = 2;
    let uploadUrl: string | undefined;
    const sent: number[] = [];
    const arrived: number[] = [];
    const line = async (address: string, init: RequestInit) => {
      const target = address.replace('https://velq.test', backend.serverUrl);
      if (init.method === 'PATCH') sent.push((init.body as Uint8Array).length);
      if (init.method !== 'PATCH' || breaks === 0) {
        const answer = await backend.fetch(target, init);
        if (init.method === 'HEAD') arrived.push(Number(answer.headers.get('upload-offset')));
        return answer;
      }
      breaks -= 1;
      return breakOff(target, init);
    };
    const attempt = () =>
      uploadResumable(
        uploadOf(film.length, {
          uploadUrl,
          read: async (offset, length) => new Uint8Array(film.subarray(offset, offset + length)),
          headers: async () => ({
            Authorization: `Bearer ${olga.session.access_token}`,
            apikey: SUPABASE_ANON_KEY,
          }),
          persist: async (address) => void (uploadUrl = address),
          request: async (address, init) => {
            const response = await line(String(address), init!);
            const headers = new Headers(response.headers);
            const location = headers.get('location');
            if (location) headers.set('location', new URL(location).pathname);
            return new Response(null, { status: response.status, headers });
          },
        }),
      );
    await expect(attempt()).rejects.toThrow('fetch failed');
    await expect(attempt()).rejects.toThrow('fetch failed');
    await attempt();
    // A busy machine may take less than all that was sent before the line broke.
    const [first, second] = arrived as [number, number];
    expect([0 < first, first < second, second < film.length]).toEqual([true, true, true]);
    expect(sent).toEqual([film.length, film.length - first, film.length - second]);
  });
});

/** Answers in turn: a status, and the headers that matter. */
function server(...answers: [status: number, headers?: Record<string, string>][]) {
  const asked: string[] = [];
  const request = async (address: unknown, init?: RequestInit) => {
    asked.push(`${init!.method} ${String(address).replace(ENDPOINT, '')}`.trim());
    const [status, headers] = answers.shift()!;
    return new Response(null, { status, headers });
  };
  return { asked, request: request as typeof fetch };
}

test('an upload that the server has forgotten begins anew, in pieces of 6 MiB', async () => {
  const saved: unknown[] = [];
  const { asked, request } = server(
    [410],
    [201, { Location: 'resumable/2' }],
    [204, { 'Upload-Offset': String(6 * MIB) }],
    [204, { 'Upload-Offset': String(6 * MIB + 1) }],
  );
  const persist = async (...progress: unknown[]) => void saved.push(progress);
  await uploadResumable(uploadOf(6 * MIB + 1, { uploadUrl: `${ENDPOINT}/1`, request, persist }));
  expect(asked).toEqual(['HEAD /1', 'POST', 'PATCH /2', 'PATCH /2']);
  expect(saved).toEqual([0, 6 * MIB, 6 * MIB + 1].map((offset) => [`${ENDPOINT}/2`, offset]));
});

test.each<[string, Partial<ResumableUpload>, Parameters<typeof server>]>([
  ['invalid_upload_url', { uploadUrl: 'https://elsewhere.test/1' }, []],
  ['invalid_upload_url', {}, [[201, { Location: '/storage/v1/object/1' }]]],
  ['invalid_upload_offset', { uploadUrl: `${ENDPOINT}/1` }, [[200, { 'Upload-Offset': '11' }]]],
  ['invalid_upload_offset', { uploadUrl: `${ENDPOINT}/1` }, [[200]]],
  ['invalid_upload_response', {}, [[201]]],
  ['forbidden', {}, [[403]]],
  ['upload_network_error', {}, [[500]]],
  ['account_changed', { current: () => false }, []],
  [
    'local_media_missing',
    { read: async () => new Uint8Array() },
    [[201, { Location: `${ENDPOINT}/1` }]],
  ],
])('an upload ends with %s: %j', async (code, more, answers) => {
  const { request } = server(...answers);
  await expect(uploadResumable(uploadOf(10, { ...more, request }))).rejects.toThrow(code);
});
