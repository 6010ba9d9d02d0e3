import { passTime } from '@/test/platform/clock';

import { fetchWithTimeout, withWholeBody } from './fetchWithTimeout';

const ADDRESS = 'https://backend.example/rest/v1/rides';

/** As the phone does it: every failure is an `Error` that begins with the same words. */
function phoneFetch(_input: unknown, init?: RequestInit): Promise<Response> {
  return new Promise((_resolve, reject) => {
    const fail = () => reject(new Error('fetch failed: The operation was aborted.'));
    if (init?.signal?.aborted) fail();
    init?.signal?.addEventListener('abort', fail);
  });
}

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a request that takes too long was given up, not lost', async () => {
  jest.useFakeTimers();
  jest.spyOn(globalThis, 'fetch').mockImplementation(phoneFetch);
  const request = expect(fetchWithTimeout(ADDRESS)).rejects.toMatchObject({ name: 'AbortError' });
  await jest.advanceTimersByTimeAsync(10_000);
  await request;
});

test('a lost network stays what it is', async () => {
  const lost = new Error('fetch failed: no route to host');
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(lost);
  await expect(fetchWithTimeout(ADDRESS)).rejects.toBe(lost);
});

test('an answer that breaks off is given up, and a whole one stays as it is', async () => {
  const broken = withWholeBody(new Response(new ReadableStream()));
  passTime(10_000);
  await expect(broken).rejects.toMatchObject({ name: 'AbortError' });

  const headers = { 'x-version': '2024-01-01' };
  const whole = await withWholeBody(Response.json({ code: 'expired' }, { status: 401, headers }));
  expect([whole.status, whole.headers.get('x-version')]).toEqual([401, '2024-01-01']);
  await expect(whole.json()).resolves.toEqual({ code: 'expired' });
  expect((await withWholeBody(new Response(null, { status: 204 }))).status).toBe(204);
});
