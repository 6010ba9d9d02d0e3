/*
 * Checks the device's copy of the push switch: how stored text is read, who hears of a change, and
 * what happens when reads, writes or listeners fail or overlap. Device storage is used directly to
 * prepare and inspect values.
 */
import { keyValue } from '@/lib/platform/keyValue';
import { randomUuid } from '@/lib/platform/crypto';

import {
  getLocalPushEnabled,
  storeLocalPushEnabled,
  subscribeLocalPushEnabled,
} from './localPushEnabled';

let account: string;
beforeEach(() => {
  // The module remembers values by account, so a fresh id keeps one test's cache out of the next.
  account = randomUuid();
});

const keyOf = (id: string) => `velq.push-enabled.v1.${id}`;

it.each([
  ['true', true],
  ['false', false],
  ['yes', null],
])('reads "%s" from the device as %s', async (text, enabled) => {
  await keyValue.setItem(keyOf(account), text);
  expect(await getLocalPushEnabled(account)).toBe(enabled);
});

it('announces every change, and "off" every time', async () => {
  const listener = jest.fn();
  const stop = subscribeLocalPushEnabled(listener);
  for (const enabled of [true, true, false, false]) await storeLocalPushEnabled(account, enabled);
  stop();
  await storeLocalPushEnabled(account, true);
  // The second "true" changes nothing and is skipped, both "off" calls arrive, and the store after
  // stop() goes unheard.
  expect(listener.mock.calls).toEqual([true, false, false].map((enabled) => [account, enabled]));
  expect(await keyValue.getItem(keyOf(account))).toBe('true');
});

it('does not let a slow read bring back an older value', async () => {
  await keyValue.setItem(keyOf(account), 'true');
  // The read is left waiting on purpose. The store updates memory before that read resumes, so the
  // read returns false although the device held "true".
  const read = getLocalPushEnabled(account);
  const stored = storeLocalPushEnabled(account, false);
  expect(await read).toBe(false);
  await stored;
});

it('tells every listener, also when the device or one of them fails', async () => {
  const listener = jest.fn();
  const stops = [
    subscribeLocalPushEnabled(() => Promise.reject(new Error('busy'))),
    subscribeLocalPushEnabled(listener),
  ];
  // The rejecting listener subscribed first, yet the other one must still be called.
  await expect(storeLocalPushEnabled(account, true)).rejects.toThrow('busy');
  jest.spyOn(keyValue, 'setItem').mockRejectedValueOnce(new Error('full'));
  await expect(storeLocalPushEnabled(account, false)).rejects.toThrow('full');
  for (const stop of stops) stop();
  expect(listener).toHaveBeenCalledTimes(2);
  // The failed write doesn't undo the value in memory, so "off" holds for this run.
  expect(await getLocalPushEnabled(account)).toBe(false);
});
