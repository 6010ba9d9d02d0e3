/*
 * Puts the editor through lost answers, failed presses, reopened forms and moved clocks, then
 * checks which events really stand on the test backend. Opening a second editor over the same
 * device plays the part of closing the app and coming back, since the draft, its id and what was
 * sent are read from there. One backend serves the whole run, while the device and the rider are
 * renewed before each test. Troubles are queued before the press they are meant to spoil.
 */
import { secureStore } from '@/lib/platform/secureStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime, setWallTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { openDraftStore } from './draftStore';
import { readEventCard } from './eventCards';
import type { EventDraft } from './eventDraft';
import { createEventEditor, type EditedEvent } from './eventEditor';
import { getEvent, saveEvent } from './eventsApi';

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
// The backend outlives each test, so a trouble that was never used up would otherwise spoil a
// press in the next one.
afterEach(() => backend.trouble.clear());

async function open(edited: EditedEvent = {}) {
  // What was typed before is on the device by then.
  await new Promise(setImmediate);
  const editor = createEventEditor(olga.id, edited);
  editor.start();
  const shown = editor.store.getState;
  // Typing has to wait for this: the draft found on the device replaces what the form holds when
  // loading ends.
  await eventually(() => expect(shown().isLoaded).toBe(true));
  const submit = () =>
    editor.run(async () => {
      // Input that fails the check sends nothing and raises nothing here; only the test's later
      // expectations would show it.
      const { input } = editor.checkedInput() ?? {};
      if (input) await editor.send(input);
    });
  return { ...editor, shown, submit };
}

const own = async () =>
  (await olga.client.from('social_events').select('id, title, status').eq('author_id', olga.id))
    .data;

/**
 * The map point belongs to the minimum, because `checkedInput` refuses a new event without one.
 */
const SANDS = {
  ...{ title: 'Пески', region: 'Ленинградская область', city: 'Токсово' },
  ...{ meeting_area: 'Карьер', public_lat: 60.1, public_lng: 30.5 },
};
/**
 * Both outings lie in the future until a test moves the clock. On 2999-06-08 this one is over and
 * the July one is still to come.
 */
const IN_JUNE = { date: '2999-06-05', endDate: '2999-06-05' };
const IN_JULY = { date: '2999-07-20', endDate: '2999-07-20' };

/** Publishes an outing that arrives, though its form never hears of it. */
async function lose(outing: Partial<EventDraft>) {
  const form = await open();
  form.change(outing, []);
  // The trouble is good for one call, so the next press gets through again.
  backend.trouble.add('lost', 1, 'social_save_event_v2');
  await form.submit();
  return form;
}

test('a lost answer is made good by the same draft, also after the app was closed', async () => {
  const first = await lose({ ...SANDS, ...IN_JUNE });
  expect(first.shown()).toMatchObject({ busy: false, end: null });
  expect(first.shown().error).toMatch('используйте этот же черновик');

  // The draft now differs from what was sent, so the next form keeps it instead of looking up the
  // arrived event and starting afresh.
  first.field('title', 'Болота');
  const next = await open();
  expect(next.shown().draft.title).toBe('Болота');
  // The next form may be opened as soon as this one is done, and shall not find its draft.
  const leftOver = new Promise((resolve) => {
    // `send` removes the draft before `run` lowers `busy`, so the form is done only after the
    // removal. Reading at that very moment proves the order.
    next.store.subscribe(() => {
      if (next.isDone()) resolve(openDraftStore({ accountId: olga.id }).read());
    });
  });
  await next.submit();
  await expect(leftOver).resolves.toBeNull();
  // The second form took the id over from the device, which is why the correction lands on the
  // same event and leaves one row.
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
  // The first press calls the event off and then fails to delete it. The cancelled event stays in
  // the state, so the second press goes straight to the deletion.
  await changed.run(() => changed.manage('delete'));
  expect(changed.shown()).toMatchObject({ end: null, event: { status: 'cancelled' } });
  expect(readEventCard(id)?.status).toBe('cancelled');
  await changed.run(() => changed.manage('delete'));
  expect(changed.shown().end).toBe('deleted');
});

const titles = async () => (await own())?.map(({ title }) => title).sort();

test('the next outing is one of its own, whatever became of the answer to the last one', async () => {
  await lose({ ...SANDS, ...IN_JUNE });
  const next = await open();
  expect(next.shown().draft.title).toBe('');
  next.change({ ...SANDS, ...IN_JULY, title: 'Болота' }, []);
  await next.submit();
  expect(await titles()).toEqual(['Болота', 'Пески']);
});

test('a day that moved by itself is nothing that the rider has written', async () => {
  const form = await lose({ ...SANDS, ...IN_JUNE });
  setWallTime(Date.parse('2999-06-08'));
  // The moved date goes into the form's state but not onto the device. The stored draft still
  // equals what was sent, so the next form finds the event arrived and starts empty.
  form.refresh();
  expect((await open()).shown().draft.title).toBe('');
});

test('an outing that was moved to a later day is not called out again once the first day is over', async () => {
  const form = await lose({ ...SANDS, ...IN_JUNE });
  form.change(IN_JULY, []);
  // The correction arrives as well, and the form doesn't hear of it either.
  await saveEvent(form.shown().id, form.checkedInput()!.input!, 1);
  setWallTime(Date.parse('2999-06-08'));
  await form.submit();
  expect(form.shown()).toMatchObject({ end: 'saved', error: '' });
  expect(await titles()).toEqual(['Пески']);
});

test.each(['answered', 'offline', 'lost'] as const)(
  'whoever leaves a form that waits for its answer, and comes back, may write the next outing (%s)',
  async (press) => {
    const form = await lose({ ...SANDS, ...IN_JUNE });
    const fail = async () => {
      if (press === 'answered') return;
      backend.trouble.add(press, 1, 'social_save_event_v2');
      await form.submit();
    };
    // From here on nothing counts as a recent correction, and a failed press in `fail` doesn't
    // change that, because `sent` is already set.
    form.refresh();
    await fail();
    form.change({ ...IN_JULY, title: 'Болота' }, []);
    await fail();
    // The id is taken by the first outing, so this press only earns a new id and publishes
    // nothing. The next one publishes the second outing.
    await form.submit();
    expect(await titles()).toEqual(['Пески']);
    await form.submit();
    expect(await titles()).toEqual(['Болота', 'Пески']);
  },
);

test('a correction right after the loss changes the outing, whatever failed before and since', async () => {
  const form = await open();
  form.change({ ...SANDS, ...IN_JUNE }, []);
  const fail = async (trouble: 'offline' | 'lost') => {
    backend.trouble.add(trouble, 1, 'social_save_event_v2');
    await form.submit();
  };
  // `sent` is set before the call goes out, so even this press, which fails offline, starts the
  // time for corrections. Each later press within that time renews it.
  await fail('offline');
  await fail('lost');
  form.change({ ...IN_JULY, title: 'Болота' }, []);
  await fail('offline');
  await fail('lost');
  await form.submit();
  expect(form.shown()).toMatchObject({ end: 'saved', error: '' });
  expect(await titles()).toEqual(['Болота']);
});

test('another day is a correction right after the loss; later the author has to ask for it twice', async () => {
  const first = await lose({ ...SANDS, ...IN_JUNE });
  first.change(IN_JULY, []);
  await first.submit();
  expect(first.shown().end).toBe('saved');

  const second = await lose({ ...SANDS, ...IN_JUNE, title: 'Болота' });
  second.change({ ...IN_JULY, title: 'Озеро' }, []);
  const reopened = await open();
  // Neither form counts as correcting: the reopened one has sent nothing itself, and for the other
  // an hour exceeds the 15 minutes allowed.
  for (const [form, laterMs] of [
    [reopened, 0],
    [second, 3_600_000],
  ] as const) {
    passTime(laterMs);
    await form.submit();
    expect(form.shown().error).toMatch('Анонс уже изменился');
    expect(await titles()).toEqual(['Болота', 'Пески']);
  }
  await reopened.submit();
  expect(await titles()).toEqual(['Болота', 'Озеро', 'Пески']);
});

test('nothing is published for a rider who signs in meanwhile', async () => {
  const form = await open();
  form.change({ ...SANDS, ...IN_JUNE }, []);
  const misha = await backend.createRider('Миша');
  // The account changes during the save that `send` awaits before publishing. The check right
  // after that save has to stop it.
  jest.spyOn(secureStore, 'setItem').mockImplementationOnce(() => signIn(misha));
  await form.submit();
  const events = misha.client.from('social_events').select('id').eq('author_id', misha.id);
  expect((await events).data).toEqual([]);
});
