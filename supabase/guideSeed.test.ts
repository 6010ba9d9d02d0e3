import * as guides from '@/lib/guides/api';
import { startTestBackend } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { signIn } from '@/test/signIn';

const DEMO = '5eed0000-0000-4000-8000-000000000001';

test('the demo rider finds guides, and a trip and a request in each state', async () => {
  resetDevice();
  const backend = await startTestBackend({ seeded: true });
  try {
    const session = await backend.signIn(DEMO);
    await signIn({ id: DEMO, phone: '', session, client: backend.createClient() });
    const first = await guides.directory('', null, '', false, null);
    expect(first).toHaveLength(31);
    const rest = await guides.directory('', null, '', false, first[29]!.id);
    expect(rest.length).toBeGreaterThanOrEqual(5);
    expect(new Set([...first.slice(0, 30), ...rest].map(({ id }) => id)).size).toBe(
      30 + rest.length,
    );

    const { profile, applications, requests, trips } = await guides.dashboard();
    expect(profile?.state).toBe('approved');
    expect(trips).toHaveLength(1);
    const states = (list: readonly { status: string }[]) =>
      [...new Set(list.map(({ status }) => status))].sort();
    expect(states(applications)).toEqual(['confirmed', 'declined', 'pending']);
    expect(states(requests)).toEqual(['accepted', 'closed', 'offered', 'requested']);
  } finally {
    await backend.close();
  }
}, 120_000);
