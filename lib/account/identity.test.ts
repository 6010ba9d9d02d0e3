import { passTime } from '@/test/platform/clock';

import { captureAccount } from './accountGuard';
import {
  getSocialAuthEpoch,
  getSocialAuthIdentity,
  setSocialAuthIdentity,
  subscribeSocialAuthIdentity,
} from './identity';
import { profileRequest } from './profileRequest';

const MISHA = '11111111-1111-4111-8111-111111111111';

test('only real changes count, the first answer included', () => {
  const heard: unknown[] = [];
  const stop = subscribeSocialAuthIdentity(() => heard.push(getSocialAuthIdentity()));
  expect(getSocialAuthIdentity()).toBeUndefined();
  for (const next of [null, null, MISHA, MISHA]) setSocialAuthIdentity(next);
  stop();
  setSocialAuthIdentity(null);
  expect(heard).toEqual([null, MISHA]);
  expect(getSocialAuthEpoch()).toBe(3);
});

test('work for an account ends with the account, also when the account comes back', () => {
  expect(() => captureAccount()).toThrow('account_changed');
  setSocialAuthIdentity(MISHA);
  const work = captureAccount();
  expect(() => captureAccount('someone else')).toThrow('account_changed');
  work.assertCurrent();
  setSocialAuthIdentity(null);
  setSocialAuthIdentity(MISHA);
  expect(work.isCurrent()).toBe(false);
  expect(() => work.assertCurrent()).toThrow('account_changed');
});

test('a slow request is given up after 20 s and may write nothing afterwards', async () => {
  let finish = () => {};
  let late: Promise<void> | undefined;
  const answer = profileRequest((guard) => {
    late = new Promise<void>((resolve) => (finish = resolve)).then(guard);
    return late;
  });
  const refused = expect(answer).rejects.toThrow('profile_request_timeout');
  passTime(20_000);
  await refused;
  finish();
  await expect(late).rejects.toThrow('profile_request_expired');
});
