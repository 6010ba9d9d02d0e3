/*
 * Sends requests straight into the app of the phone service, without a port, while the hosted
 * project behind it is played by a test backend through its `fetch`. That backend is shared by the
 * tests, but each builds its own service with the options it needs.
 */
import files from 'node:fs/promises';
import path from 'node:path';

import { createTokens, serviceKey } from '@/backend/auth/tokens';
import { DEVELOPMENT_SECRET } from '@/backend/settings';
import { startTestBackend, type TestBackend } from '@/test/backend';

import { createPhoneService } from './service';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

const createService = async (options: { trustProxy?: boolean; webRoot?: string } = {}) =>
  createPhoneService({
    project: {
      url: backend.url,
      serviceKey: await serviceKey(createTokens(DEVELOPMENT_SECRET)),
      fetch: backend.fetch,
    },
    callNumbers: ['+78005550101', '+78005550102', '+78005550103'],
    callSecret: 'shared with the provider',
    ...options,
  });

test('serves a project from outside, and believes only the telephone provider', async () => {
  const app = await createService();
  const ask = async (operation: string, body: object, secret = '') => {
    const response = await app.request(`/api/mobile-auth/${operation}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${secret}` },
      body: JSON.stringify(body),
    });
    return response.json();
  };
  const phone = '+79161112233';
  const { verification_id, challenge } = await ask('start', { phone, mode: 'sign_in' });
  const call = { from: phone, to: '+78005550101' };
  // The refused report names the same call as the accepted one after it, so this also shows that a
  // wrong secret leaves the check open.
  expect(await ask('incoming-call', call, 'guessed')).toEqual({ error: { code: 'UNAUTHORIZED' } });
  expect(await ask('incoming-call', call, 'shared with the provider')).toEqual({ accepted: true });
  expect(await ask('status', { verification_id, challenge })).toMatchObject({ status: 'verified' });

  jest.spyOn(console, 'error').mockImplementation(() => {});
  backend.trouble.add('unavailable', 1);
  expect(await ask('start', { phone, mode: 'sign_in' })).toEqual({
    error: { code: 'UPSTREAM_UNAVAILABLE' },
  });
});

// The first three addresses all shorten to `2001:db8:1:ab00::/56`, so the third request is one too
// many, while `ac01` gives `ac00` and passes. In `2001:db8:1::1` the fourth group is a filled-in
// zero, which lands in the same network as groups `1` and `2`. Each row has its own phone, so that
// its checks don't count in another.
test.each([
  ['+79161112201', ['2001:db8:1:ab01::1', '2001:db8:1:ab02::1', '2001:db8:1:abff:1:2:3:4'], 409],
  ['+79161112202', ['2001:db8:1:1::1', '2001:db8:1:2::1', '2001:db8:1::1'], 409],
  ['+79161112203', ['::ffff:192.0.2.1', '192.0.2.1', '203.0.113.7, 192.0.2.1'], 409],
  ['+79161112204', ['2001:db8:1:ab01::1', '2001:db8:1:ab02::1', '2001:db8:1:ac01::1'], 200],
  ['+79161112205', ['192.0.2.1', '192.0.2.1', '192.0.2.2'], 200],
])('one network holds two open checks of %s: %j', async (phone, addresses, last) => {
  // Without `trustProxy` the header is ignored and all requests count as one sender, so the rows
  // that end in 200 would fail.
  const app = await createService({ trustProxy: true });
  const answers: number[] = [];
  for (const address of addresses) {
    const { status } = await app.request('/api/mobile-auth/start', {
      method: 'POST',
      headers: { 'X-Forwarded-For': address },
      body: JSON.stringify({ phone, mode: 'sign_in' }),
    });
    answers.push(status);
  }
  expect(answers).toEqual([200, 200, last]);
});

// The route for incoming calls takes only POST. Opening it must give 404, not a page of the app.
test.each([
  ['/event/5eed0012-0000-4000-8000-000000000014', 200, '<div id="root">'],
  ['/privacy', 200, 'Политика конфиденциальности'],
  ['/.well-known/assetlinks.json', 200, 'com.velq.app'],
  ['/api/mobile-auth/incoming-call', 404, ''],
])('with a web build, whoever opens %s gets %i', async (address, status, text) => {
  const app = await createService({ webRoot: path.join(__dirname, '../../public') });
  const answer = await app.request(address);
  expect(answer.status).toBe(status);
  expect(await answer.text()).toContain(text);
});

test('a page that could not be read once is there for the next rider', async () => {
  const app = await createService({ webRoot: path.join(__dirname, '../../public') });
  jest.spyOn(console, 'error').mockImplementation(() => {});
  // Only the next read fails. The second request shows that a failure is not kept as the answer
  // for that page.
  jest.spyOn(files, 'readFile').mockRejectedValueOnce(new Error('EMFILE'));
  expect((await app.request('/')).status).toBe(500);
  expect((await app.request('/')).status).toBe(200);
});
