import { createTokens, serviceKey } from '@/backend/auth/tokens';
import { DEVELOPMENT_SECRET } from '@/backend/settings';
import { startTestBackend, type TestBackend } from '@/test/backend';

import { createPhoneService } from './service';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

test('serves a project from outside, and believes only the telephone provider', async () => {
  const app = createPhoneService({
    project: {
      url: backend.url,
      serviceKey: await serviceKey(createTokens(DEVELOPMENT_SECRET)),
      fetch: backend.fetch,
    },
    callNumbers: ['+78005550101'],
    callSecret: 'shared with the provider',
  });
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
  expect(await ask('incoming-call', call, 'guessed')).toEqual({ error: { code: 'UNAUTHORIZED' } });
  expect(await ask('incoming-call', call, 'shared with the provider')).toEqual({ accepted: true });
  expect(await ask('status', { verification_id, challenge })).toMatchObject({ status: 'verified' });

  jest.spyOn(console, 'error').mockImplementation(() => {});
  backend.trouble.add('unavailable', 1);
  expect(await ask('start', { phone, mode: 'sign_in' })).toEqual({
    error: { code: 'UPSTREAM_UNAVAILABLE' },
  });
});
