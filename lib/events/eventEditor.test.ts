import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { signIn } from '@/test/signIn';

import { openDraftStore } from './draftStore';
import { readEventCard } from './eventCards';
import { createEventEditor, type EditedEvent } from './eventEditor';
import { getEvent } from './eventsApi';

let backend: TestBackend;
let olga: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  resetDevice();
  olga = await backend.createRider('Ольга');
  await signIn(olga);
});
afterEach(() => backend.trouble.clear());

async function open(edited: EditedEvent = {}) {
  const editor = createEventEditor(olga.id, edited);
  editor.start();
  const shown = editor.store.getState;
  await eventually(() => expect(shown().isLoaded).toBe(true));
  const submit = () =>
    editor.run(async () => {
      const { input } = editor.checkedInput() ?? {};
      if (input) await editor.send(input);
    });
  return { ...editor, shown, submit };
}

const own = async () =>
  (await olga.client.from('social_events').select('id, title, status').eq('author_id', olga.id))
    .data;

test('a lost answer is made good by the same draft, also after the app was closed', async () => {
  const first = await open();
  first.change(
    {
      ...{ title: 'Пески', region: 'Ленинградская область', city: 'Токсово' },
      ...{ meeting_area: 'Карьер', public_lat: 60.1, public_lng: 30.5 },
      ...{ date: '2999-06-05', endDate: '2999-06-05' },
    },
    [],
  );
  backend.trouble.add('lost', 1, 'social_save_event_v2');
  await first.submit();
  expect(first.shown()).toMatchObject({ busy: false, end: null });
  expect(first.shown().error).toMatch('используйте этот же черновик');

  const next = await open();
  expect(next.shown().draft.title).toBe('Пески');
  next.field('title', 'Болота');
  // The next form may be opened as soon as this one is done, and shall not find its draft.
  const leftOver = new Promise((resolve) => {
    next.store.subscribe(() => {
      if (next.isDone()) resolve(openDraftStore({ accountId: olga.id }).read());
    });
  });
  await next.submit();
  await expect(leftOver).resolves.toBeNull();
  const { id } = first.shown();
  expect(next.shown()).toMatchObject({ id, end: 'saved', error: '' });
  expect(await own()).toEqual([{ id, title: 'Болота', status: 'published' }]);
  expect(readEventCard(id)).toEqual(await getEvent(id));

  // What comes late to the finished form brings no draft back.
  next.field('title', 'Поздно');
  expect((await open()).shown().draft.title).toBe('');

  const event = (await getEvent(id))!;
  const changed = await open({ event, meeting: null });
  backend.trouble.add('unavailable', 1, 'social_delete_cancelled_event');
  await changed.run(() => changed.manage('delete'));
  expect(changed.shown()).toMatchObject({ end: null, event: { status: 'cancelled' } });
  expect(readEventCard(id)?.status).toBe('cancelled');
  await changed.run(() => changed.manage('delete'));
  expect(changed.shown().end).toBe('deleted');
});
