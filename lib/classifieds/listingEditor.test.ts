/*
 * Takes the listing editor through whole journeys against a test backend: a listing is opened,
 * changed and submitted, then looked up among the drafts and on the server. The device, the
 * backend and igor are set up once, so drafts and listings outlive the test that made them, and
 * fresh ids keep them apart. The first test expects no drafts at all, so it has to run before
 * those that leave some behind. A 'lost' trouble lets a publish arrive but drops its answer.
 */
import sharp from 'sharp';

import { useAccountState } from '@/lib/account/accountState';
import type { Profile } from '@/lib/account/profile';
import { randomUuid } from '@/lib/platform/crypto';
import { openEditor, showEditor } from '@/lib/writing/editors';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { setImages } from '@/test/platform/images';
import { signIn } from '@/test/signIn';

import { getListing, publishListing } from './classifiedsApi';
import { listDrafts, readDraft } from './drafts';
import { createListingEditor, type EditedListing } from './listingEditor';
import { subscribePublishes } from './publishing';

let backend: TestBackend;
let igor: TestRider;
let photo: string;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  igor = await backend.createRider('Игорь');
  const red = { width: 9, height: 9, channels: 3, background: 'red' } as const;
  photo = (await sharp({ create: red }).jpeg().toBuffer()).toString('base64');
  // Nine pictures are on offer, one more than a listing takes, so a length of 8 shows that the
  // free places set the limit.
  setImages({
    several: Array.from({ length: 9 }, (_, n) => ({ uri: `${n}`, width: 9, height: 9 })),
    encode: () => photo,
  });
});
afterAll(() => backend.close());
beforeEach(async () => {
  // An editor remembers the auth epoch at its creation and refuses changes under another, so
  // signing in comes before open.
  await signIn(igor);
  useAccountState.setState({ profile: { id: igor.id, name: 'Игорь' } as Profile });
});

/** A new one unless there is an id. */
async function open({ id = randomUuid(), ...edited }: Partial<EditedListing>) {
  const editor = createListingEditor(igor.id, { id, ...edited });
  editor.start();
  const shown = editor.store.getState;
  // start gives no promise for its load, so the end of loading is polled.
  await eventually(() => expect(shown().loading).toBe(false));
  // Loading also ends when it fails, with the listing still null, so listing() is for editors that
  // did load.
  return { ...editor, shown, listing: () => shown().listing! };
}

test('goods: nothing is stored before the first change, and the first error comes first', async () => {
  const editor = await open({ kind: 'goods' });
  expect(await listDrafts(igor.id)).toEqual([]);
  // The title and other fields are empty too, but photos stand first in the order for goods.
  expect(await editor.submit()).toBe('photos');
  expect(editor.shown()).toMatchObject({
    showErrors: true,
    message: 'Добавьте от 1 до 8 фотографий',
  });

  // addPhoto catches the failure itself: the await resolves, and the text is found in the state.
  setImages({ encode: () => null });
  await editor.addPhoto();
  const failure = 'Не удалось обработать фото';
  expect(editor.shown()).toMatchObject({ message: failure, photoMessage: failure });
  setImages({ encode: () => photo });

  editor.change({ title: 'Мотоботы 43', category: 'Экипировка', city: 'Клин', price: 9000 });
  await editor.addPhoto();
  expect(editor.listing().photos).toHaveLength(8);
  // Six kept photos leave 8 - 6 = 2 places, and the new ones are appended: 6 + 2 = 8.
  editor.change({ photos: editor.listing().photos.slice(0, 6) });
  await editor.addPhoto();
  expect(editor.listing().photos).toHaveLength(8);
  expect(await readDraft(igor.id, editor.listing().id)).toEqual(editor.listing());
  // Goods have no steps, so one submit checks all their fields and publishes.
  await editor.submit();
  expect(editor.shown()).toMatchObject({ published: true, message: '' });
  expect(await listDrafts(igor.id)).toEqual([]);
});

test('a service goes through its steps and comes back to the one with an error', async () => {
  const first = await open({ kind: 'service' });
  first.change({
    title: 'Ревизия вилок',
    category: 'Подвеска',
    description: 'Сальники, втулки и масло за один вечер',
  });
  // Photos belong to this step too, but a service passes without them.
  expect(await first.submit()).toBe('next');
  expect(await first.submit()).toBe('city');
  first.change({ city: 'Клин', price: 5000 });
  expect(await first.submit()).toBe('next');

  // Left on the preview, it opens there.
  const again = await open({ id: first.listing().id });
  // No kind was given, so the listing came from the stored draft, with the draftStep that goStep
  // wrote there.
  expect(again.shown().step).toBe(2);
  again.change({ description: '' });
  // The preview checks the fields of both steps; description is among the first four, which leads
  // back to step 0.
  expect(await again.submit()).toBe('description');
  expect(again.shown()).toMatchObject({ step: 0, message: 'Опишите услугу в 20–3000 символах' });
  // On an error submit sets the step in the state without goStep, so the stored one is still 2.
  expect(await readDraft(igor.id, first.listing().id)).toMatchObject({ draftStep: 2 });
});

/** The editor of a helmet that only has to be published. */
async function sellHelmet() {
  const editor = await open({ kind: 'goods' });
  editor.change({ title: 'Шлем Leatt', category: 'Экипировка', city: 'Клин', price: 9000 });
  await editor.addPhoto();
  return editor;
}

test('whoever opens a listing that is being published finds it so, and then what came of it', async () => {
  const id = randomUuid();
  const openPage = () => {
    const editor = openEditor(
      id,
      () => createListingEditor(igor.id, { id, kind: 'goods' }),
      'form',
    );
    return { editor, leave: showEditor(id, editor) };
  };
  const first = openPage();
  const { getState } = first.editor.store;
  // A change made while the listing is null would be dropped.
  await eventually(() => expect(getState().listing).not.toBeNull());
  first.editor.change({ title: 'Шлем Leatt', category: 'Экипировка', city: 'Клин', price: 9000 });
  await first.editor.addPhoto();
  const ended = jest.fn();
  const stop = subscribePublishes(ended);
  // Asking whether the last attempt has arrived takes a while.
  backend.trouble.add('lost', 1, 'classifieds_publish');
  await first.editor.submit();
  // Not awaited: submit sets publishing before its first await, so the editor is already busy when
  // the page leaves it.
  const publishing = first.editor.submit();
  first.leave();
  await new Promise(setImmediate);
  const second = openPage();
  expect(second.editor).toBe(first.editor);
  // Nothing is editable during a publish, so this change is ignored; the title read back below
  // shows it.
  second.editor.change({ title: 'Поздно' });
  await publishing;
  expect(getState()).toMatchObject({ published: true, publishing: false });
  // Once for the attempt whose answer was lost, once for the one that succeeded.
  expect(ended).toHaveBeenCalledTimes(2);
  stop();
  second.leave();

  const again = await open({ id });
  expect(again.listing()).toMatchObject({ status: 'active', title: 'Шлем Leatt', revision: 2 });
  again.change({ title: 'Шлем Leatt 57' });
  await again.submit();
  expect(again.shown()).toMatchObject({ published: true, message: '' });
  const published = await getListing(id);
  expect(published).toMatchObject({ title: 'Шлем Leatt 57', revision: 3 });
  expect(published!.photos).toHaveLength(8);
});

test('a correction goes over what has arrived, though the answer to it was lost', async () => {
  const first = await sellHelmet();
  const { id } = first.listing();
  backend.trouble.add('lost', 1, 'classifieds_publish');
  // Null stands for a failed publish as well as a successful one, so the outcome is read from the
  // state and the server.
  expect(await first.submit()).toBeNull();
  // The app is closed and opened again.
  for (const price of [8000, 7000]) {
    // The first round finds the draft that was stored before the server was asked. The second
    // finds the published listing, since a successful publish removes the draft.
    const editor = await open({ id });
    editor.change({ price });
    backend.trouble.add('lost', 1, 'classifieds_publish');
    expect(await editor.submit()).toBeNull();
    // The server is ahead of what the editor was told, but by the rider's own publish, which is no
    // conflict.
    expect(editor.shown()).toMatchObject({ conflict: false });
    expect(await getListing(id)).toMatchObject({ price });
    editor.change({ price: price - 500 });
    await editor.submit();
    expect(editor.shown()).toMatchObject({ published: true, message: '' });
    expect(await getListing(id)).toMatchObject({ price: price - 500 });
  }
});

test('a conflict keeps the draft until the rider gives it up', async () => {
  const first = await open({ kind: 'service' });
  first.change({
    title: 'Ревизия моторов',
    category: 'Двигатель',
    description: 'Разбираю, измеряю и показываю износ',
    city: 'Клин',
    price: 9000,
  });
  // goStep checks no fields; from the preview a single submit publishes.
  first.goStep(2);
  await first.submit();
  expect(first.shown()).toMatchObject({ published: true, message: '' });
  const { id } = first.listing();

  const editor = await open({ id });
  editor.goStep(2);
  editor.change({ title: 'Моторы, быстро' });
  // Published past the editor, this leaves it with an outdated revision.
  await publishListing({ ...(await getListing(id))!, price: 9500 });

  expect(await editor.submit()).toBeNull();
  expect(editor.shown()).toMatchObject({ conflict: true, publishing: false });
  expect(await readDraft(igor.id, id)).toMatchObject({ title: 'Моторы, быстро' });
  await editor.replaceConflictingDraft();
  expect(editor.shown()).toMatchObject({ conflict: false, step: 0, message: '' });
  expect(editor.listing()).toMatchObject({ title: 'Ревизия моторов', price: 9500 });
  // Giving up the draft went back to step 0, where submit would answer 'next' instead of
  // publishing.
  editor.goStep(2);
  await editor.submit();
  expect(editor.shown()).toMatchObject({ published: true, message: '' });
});

test('a listing of somebody else can’t be edited', async () => {
  // Without a kind or a draft, load asks the server and throws unless the listing's owner is igor;
  // the error's own text becomes the message.
  const editor = await open({ id: '11111111-1111-4111-8111-111111111111' });
  expect(editor.shown()).toMatchObject({
    listing: null,
    message: 'Объявление недоступно для редактирования',
  });
});
