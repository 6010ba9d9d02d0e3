import { loadEventCard, readEventCard } from '@/lib/events/eventCards';
import { draftInput, initialDraft } from '@/lib/events/eventDraft';
import { saveEvent } from '@/lib/events/eventsApi';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend } from '@/test/backend';
import { signIn } from '@/test/signIn';

import type { SocialNotification } from './inbox';
import { openEntry } from './openEntry';

test('an outing with news is read at once, and what was known of it stays in view until then', async () => {
  const backend = await startTestBackend();
  const me = await backend.createRider();
  await signIn(me);
  const { input } = draftInput({
    ...initialDraft(),
    title: 'Пески',
    region: 'Ленинградская область',
    city: 'Токсово',
    meeting_area: 'Карьер',
  });
  const id = randomUuid();
  await saveEvent(id, { ...input!, starts_at: '2999-06-05T07:00:00.000Z' });
  const read = async () => (await loadEventCard(id).promise)?.title;
  await read();
  await backend.db.query("update public.social_events set title = 'Болота' where id = $1", [id]);
  expect(await read()).toBe('Пески');

  const entry = { id: '1', recipient_id: me.id, kind: 'changed', event_id: id };
  const shown: unknown[] = [];
  await openEntry(entry as SocialNotification, {
    accountId: me.id,
    isCurrent: () => true,
    navigate: () => shown.push(readEventCard(id)?.title),
    showRead: () => {},
    fail: (text) => shown.push(text),
  });
  expect(shown).toEqual(['Пески']);
  expect(await read()).toBe('Болота');
  await backend.close();
});
