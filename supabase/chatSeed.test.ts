/*
 * Signs in with a seeded account on a freshly started backend and checks its inbox and one direct
 * conversation against fixed expectations.
 */
import { startTestBackend } from '@/test/backend';

const DEMO = '5eed0000-0000-4000-8000-000000000001';

test('the demo rider finds friends, a request, an outing and a club in the inbox', async () => {
  const backend = await startTestBackend({ seeded: true });
  const client = backend.createClient();
  await client.auth.setSession(await backend.signIn(DEMO));
  const { data: inbox, error } = await client.rpc('messenger_inbox');
  const { data: page } = await client.rpc('messenger_history', {
    p_kind: 'direct',
    p_id: '5eed0015-0000-4000-8000-000000000001',
  });
  // Closing before the assertions means a failed expectation can't leave the backend running.
  await backend.close();
  expect(error).toBeNull();
  const rows = inbox as { kind: string; status: string; unread_count: number; preview: string }[];
  // Conversations with an empty preview are left out of the comparison.
  const talks = rows.filter(({ preview }) => preview);
  // Sorting makes the comparison independent of the inbox order.
  expect(
    talks.map(({ kind, status, unread_count: unread }) => [kind, status, unread]).sort(),
  ).toEqual([
    ['direct', 'accepted', 0],
    ['direct', 'accepted', 2],
    ['direct', 'pending', 1],
    ['event', null, 2],
    ['team', null, 3],
  ]);
  // Longer than two pages.
  expect((page as { seq: number }[])[0]!.seq).toBeGreaterThan(80);
}, 120_000);
