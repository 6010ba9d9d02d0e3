import { setSocialAuthIdentity } from '@/lib/account/identity';
import { passTime, wallTime } from '@/test/platform/clock';

import { createScopedQueryCache } from './queries';

const CANCELLED = 'Загрузка отменена.';

/** A cache of 30 s, and what it asks the server for: the test answers. */
async function setUp() {
  setSocialAuthIdentity(null);
  setSocialAuthIdentity('anna');
  const cache = createScopedQueryCache<string | null>(30_000);
  const asked: { signal: AbortSignal; answer: (value: string | null) => Promise<void> }[] = [];
  const load = async (key = 'ride', force = false) => {
    const handle = cache(
      key,
      (signal) =>
        new Promise((resolve) => {
          const answer = async (value: string | null) => {
            resolve(value);
            await new Promise(setImmediate);
          };
          asked.push({ signal, answer });
        }),
      force,
    );
    handle.promise.catch(() => {});
    await new Promise(setImmediate);
    return handle;
  };
  return { cache, asked, load };
}

it.each([
  ['an answer', 'Каменка'],
  ['the answer that there is none', null],
])('keeps %s for its time, and shows it for five minutes', async (_what, value) => {
  const { cache, asked, load } = await setUp();
  const first = await load();
  await asked[0]!.answer(value);
  await expect(first.promise).resolves.toBe(value);

  passTime(29_000);
  await expect((await load()).promise).resolves.toBe(value);
  expect(asked).toHaveLength(1);

  passTime(2_000);
  await load();
  expect(asked).toHaveLength(2);
  expect(cache.read('ride')).toBe(value);
  passTime(269_000);
  expect(cache.read('ride')).toBeUndefined();
});

it('asks anew for whoever comes back after its time, however long the answer took', async () => {
  const { asked, load } = await setUp();
  await load();
  passTime(5_000);
  await asked[0]!.answer('Каменка');
  passTime(25_000);
  await load();
  expect(asked).toHaveLength(2);
});

it('asks once for all who wait, until the last of them has left', async () => {
  const { cache, asked, load } = await setUp();
  const [first, second, third] = [await load(), await load(), await load()];
  expect(asked).toHaveLength(1);
  first.cancel();
  first.cancel();
  second.cancel();
  expect(asked[0]!.signal.aborted).toBe(false);
  third.cancel();
  expect(asked[0]!.signal.aborted).toBe(true);
  await expect(third.promise).rejects.toThrow(CANCELLED);

  const fourth = await load();
  await asked[1]!.answer('Каменка');
  await expect(fourth.promise).resolves.toBe('Каменка');
  expect(cache.read('ride')).toBe('Каменка');
});

it('keeps what was known when a new request fails or is left', async () => {
  const { cache, asked, load } = await setUp();
  cache.seed('ride', 'Каменка');
  (await load('ride', true)).cancel();
  const late = await load();
  passTime(20_000);
  await expect(late.promise).rejects.toThrow('Сервер не ответил вовремя');
  expect(cache.read('ride')).toBe('Каменка');
  await load();
  expect(asked).toHaveLength(3);
});

it('lets the newer of two answers stay, whichever comes first', async () => {
  const { cache, asked, load } = await setUp();
  const old = await load();
  await load('ride', true);
  await asked[1]!.answer('new');
  await asked[0]!.answer('old');
  await expect(old.promise).resolves.toBe('old');
  expect(cache.read('ride')).toBe('new');

  await load('ride', true);
  cache.seed('ride', 'seeded');
  await asked[2]!.answer('late');
  expect(cache.read('ride')).toBe('seeded');

  const askedBefore = wallTime();
  passTime(1000);
  cache.seed('ride', 'new');
  cache.seed('ride', 'old', askedBefore);
  expect(cache.read('ride')).toBe('new');
});

it('forgets everything when the account changes, even back to the same one', async () => {
  const { cache, asked, load } = await setUp();
  cache.seed('place', 'Каменка');
  const [ended, open] = [await load('ended'), await load('open')];
  setSocialAuthIdentity('boris');
  setSocialAuthIdentity('anna');
  await asked[0]!.answer('of the time before');
  await expect(ended.promise).resolves.toBe('of the time before');

  expect(cache.read('ended')).toBeUndefined();
  expect(cache.read('place')).toBeUndefined();
  expect(asked[1]!.signal.aborted).toBe(true);
  await expect(open.promise).rejects.toThrow(CANCELLED);
});

it('holds a hundred values, and whatever is being asked for', async () => {
  const { cache, asked, load } = await setUp();
  await load('asked');
  for (let n = 0; n <= 100; n += 1) cache.seed(`${n}`, 'value');
  expect([cache.read('0'), cache.read('1'), cache.read('100')]).toEqual([
    undefined,
    'value',
    'value',
  ]);
  await asked[0]!.answer('answer');
  // Asked for first of all, it is now the oldest of a hundred and one.
  expect([cache.read('asked'), cache.read('1')]).toEqual([undefined, 'value']);
});

it('keeps an answer for which nobody has waited, unless a newer one was asked for', async () => {
  const { cache, asked, load } = await setUp();
  const first = await load();
  passTime(20_000);
  await expect(first.promise).rejects.toThrow('Сервер не ответил вовремя');
  await asked[0]!.answer('Каменка');
  await expect(first.answer).resolves.toBe('Каменка');
  expect(cache.read('ride')).toBe('Каменка');

  const older = await load('race');
  passTime(20_000);
  await expect(older.promise).rejects.toThrow();
  const newer = await load('race');
  await asked[2]!.answer('новое');
  await asked[1]!.answer('старое');
  await expect(newer.promise).resolves.toBe('новое');
  expect(cache.read('race')).toBe('новое');
});
