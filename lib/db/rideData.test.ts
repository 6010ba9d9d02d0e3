/*
 * Runs changes of ride documents both without and with a guard, then reads the rows back to see
 * what was stored. A new account id and ride id for each test keep the rows of one test out of the
 * keys of the next, so nothing is cleared in between. The guard and the statement interceptor are
 * the two probes: one refuses at a chosen moment, the other records what is written.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { interceptStatements } from '@/test/platform/sqlite';

import { listRideData, mutateRideData, readRideData } from './rideData';

let owner: string;
let ride: string;
beforeEach(() => {
  owner = randomUuid();
  ride = randomUuid();
});

const push = (value: string) => (list: string[] | null) => [...(list ?? []), value];

it('makes the changes of one document one after another, also past a failed one', async () => {
  // None of the three is awaited before the next starts, so they compete for one key. Without
  // turns both pushes could read null, and the later write would lose the other's value. The last
  // one has a guard, so plain and guarded changes must share the same queue.
  const changes = [
    mutateRideData(owner, ride, 'invitations', push('a')),
    mutateRideData(owner, ride, 'invitations', () => {
      throw new Error('unfit');
    }),
    mutateRideData(owner, ride, 'invitations', push('b'), () => {}),
  ];
  const outcomes = await Promise.allSettled(changes);
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  expect(await readRideData(owner, ride, 'invitations')).toEqual(['a', 'b']);
  expect(await listRideData(owner, 'invitations')).toEqual([
    { sessionId: ride, value: ['a', 'b'] },
  ]);

  // Null removes the row instead of storing the JSON text "null".
  await mutateRideData(owner, ride, 'invitations', () => null);
  expect(await readRideData(owner, ride, 'invitations')).toBeNull();
});

it('leaves nothing behind when the account changes at any moment of a guarded change', async () => {
  let allowed = Infinity;
  const guard = () => {
    allowed -= 1;
    if (allowed < 0) throw new Error('account_changed');
  };
  let refusals = 0;
  // Each round lets the guard pass `refusals` times and throw at the next call. changeGuarded
  // calls it five times, so rounds 0 to 4 fail and round 5 goes through. Round 4 matters most: it
  // throws after the write, and only the rollback removes the row. The bound of 20 ends the loop
  // if no round succeeds.
  for (; refusals < 20; refusals += 1) {
    allowed = refusals;
    const change = mutateRideData(owner, ride, 'join', () => 'group', guard);
    if ((await Promise.allSettled([change]))[0].status === 'fulfilled') break;
    expect(await readRideData(owner, ride, 'join')).toBeNull();
  }
  expect(refusals).toBeGreaterThan(3);
  expect(await readRideData(owner, ride, 'join')).toBe('group');
});

it('keeps a value that was changed in place', async () => {
  await mutateRideData(owner, ride, 'count', () => ({ n: 1 }));
  // The same object comes back, so comparing references would see no change. The plain path
  // therefore writes without comparing.
  await mutateRideData<{ n: number }>(owner, ride, 'count', (value) => {
    value!.n += 1;
    return value;
  });
  expect(await readRideData(owner, ride, 'count')).toEqual({ n: 2 });
});

it('does not touch the disk for a guarded change that changes nothing', async () => {
  await mutateRideData(owner, ride, 'join', () => 'group');
  const writes: string[] = [];
  const stop = interceptStatements((sql) => {
    // These two verbs begin the statements with which a document is stored or deleted; reads and
    // transaction statements are let through.
    if (/^\s*(INSERT|DELETE)/.test(sql)) writes.push(sql);
  });
  await mutateRideData(
    owner,
    ride,
    'join',
    (value) => value,
    () => {},
  );
  stop();
  expect(writes).toEqual([]);
});
