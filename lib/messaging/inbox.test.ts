/*
 * Runs the inbox store against a test backend where one rider has 35 direct chats, five more than
 * a page holds. The backend and that rider serve the whole run, while open() makes a new inbox for
 * each test that asks the server. The clock moves by hand, so a test has to pass the 250 ms pause
 * before the first poll goes out.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';

import { createInbox, visibleQueue } from './inbox';
import { saveCache } from './messagesCache';
import type { MessengerOutboxItem } from './outbox';

let backend: TestBackend;
let rider: TestRider;
const stops: (() => void)[] = [];

beforeAll(async () => {
  backend = await startTestBackend();
  rider = await backend.createRider('Миша');
  await supabase.auth.setSession(rider.session);
  setSocialAuthIdentity(rider.id);
  // The number is also the chat's age in minutes, so the list begins with Райдер 1 and ends with
  // Райдер 35.
  for (let number = 1; number <= 35; number += 1) {
    const { id } = await backend.createRider(`Райдер ${number}`);
    await backend.db.query(
      `insert into public.dm_conversations (user_low, user_high, requester_id, status, updated_at)
       values (least($1::uuid, $2), greatest($1::uuid, $2), $2, 'accepted', now() - $3 * interval '1 minute')`,
      [rider.id, id, number],
    );
  }
});
afterAll(() => backend.close());
afterEach(() => {
  backend.trouble.clear();
  // splice(0) empties the list as it hands over the functions, so no inbox is stopped again after
  // a later test.
  for (const stop of stops.splice(0)) stop();
});

function open() {
  const inbox = createInbox(rider.id);
  stops.push(inbox.start(), inbox.focus());
  const titles = () => inbox.store.getState().rows.map(({ title }) => title);
  const settled = () => eventually(() => expect(inbox.store.getState().loading).toBe('idle'));
  return { inbox, titles, settled, state: inbox.store.getState };
}

test('older pages stay when the newest one comes again', async () => {
  const { inbox, titles, settled, state } = open();
  passTime(250);
  await settled();
  expect([titles().length, state().more]).toEqual([30, true]);
  await inbox.loadMore();
  expect([titles().length, state().more]).toEqual([35, false]);
  // Index 33 holds Райдер 34, which lies beyond the first page until this makes it the newest.
  await backend.db.query(`update public.dm_conversations set updated_at = now() where id = $1`, [
    state().rows[33]!.id,
  ]);
  await inbox.refresh();
  // The new page brings Райдер 34 and 1 to 29, and the other five are kept from the rows shown
  // before. A merged page leaves "more" as it was, even though it is full.
  expect([titles()[0], titles().length, state().more]).toEqual(['Райдер 34', 35, false]);

  inbox.setQuery('Райдер 1');
  inbox.setQuery('Райдер 12');
  passTime(250);
  await eventually(() => expect(titles()).toEqual(['Райдер 12']));
});

test('the saved list opens at once, without clubs, and says so while the server is away', async () => {
  const row = { title: 'Клуб', preview: '', unread_count: 0, updated_at: '2026-05-02' };
  await saveCache(rider.id, 'messenger-inbox', [
    { ...row, kind: 'team', id: 'a' },
    { ...row, kind: 'direct', id: 'b', title: 'Оля' },
  ]);
  backend.trouble.add('offline', 1, 'messenger_inbox');
  const { titles, settled, state, inbox } = open();
  // The clock hasn't moved yet, so this row can only come from the device.
  await eventually(() => expect(titles()).toEqual(['Оля']));
  passTime(250);
  await settled();
  expect(state()).toMatchObject({ isSaved: true, error: expect.stringMatching(/^Не удалось/) });
  await inbox.refresh();
  expect(state()).toMatchObject({ isSaved: false, error: '' });
  expect(titles()).toHaveLength(30);
});

test('a queued message for a club shows with the chat of that club only', () => {
  const item = (kind: 'direct' | 'team', id: string) =>
    ({ id, context: { kind, id } }) as MessengerOutboxItem;
  const queued = [item('direct', 'a'), item('team', 'b'), item('team', 'c')];
  const rows = [{ kind: 'team', id: 'c' }] as never;
  // Chat a isn't among the rows either, but its message is direct and stays; b goes because its
  // club isn't listed.
  expect(visibleQueue({ queued, rows }).map(({ id }) => id)).toEqual(['a', 'c']);
});
