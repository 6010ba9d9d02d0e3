/*
 * Drives a profile editor against a test backend and checks what reaches the server, what stays on
 * the device as a draft and what the editor's store shows meanwhile. Each test begins with a new
 * rider whose stored profile has the same texts, and opens the editor through openEditor. passTime
 * lets the pause before an automatic save run out, loseNetwork makes requests fail, and eventually
 * waits for work that goes on by itself.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { getRider, saveMotorcycle, saveRider } from '@/lib/social/riderApi';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { addHomeTrack, learnHomeTrack } from '@/test/homeTrack';
import { passTime } from '@/test/platform/clock';
import { imageLog, setImages } from '@/test/platform/images';
import { signIn } from '@/test/signIn';

import { readProfileDraft } from './profileDraft';
import { createProfileEditor, errorText, type ProfileEditor } from './profileEditor';

let backend: TestBackend;
let misha: TestRider;
/**
 * Does nothing until an editor is opened, so afterEach can call it in any case. It may run twice
 * for one editor, when the test has closed it already.
 */
let closeEditor = () => {};

beforeAll(async () => {
  backend = await startTestBackend();
  await addHomeTrack(backend);
});
afterAll(() => backend.close());

async function enter(rider: TestRider) {
  await signIn(rider);
  // The store outlives a test, so the motorcycles of the rider before are emptied here.
  useAuthStore.setState({ profile: { id: rider.id, name: 'Миша' } as Profile, motorcycles: [] });
}

beforeEach(async () => {
  resetDevice();
  misha = await backend.createRider('Миша');
  await enter(misha);
  await saveRider({
    id: misha.id,
    name: 'Миша',
    avatar_url: null,
    city: 'Тверь',
    region: 'Тверская область',
    disciplines: ['mx'],
    experience: 'advanced',
    preferred_pace: 'Неспешно',
    bio: 'Ездит давно',
    social_links: ['https://t.me/misha'],
    motorcycles: [],
  });
});
afterEach(() => {
  closeEditor();
  // Gives fetch back as well, so a test that lost its network doesn't take it from the next one.
  jest.restoreAllMocks();
});

async function openEditor(): Promise<ProfileEditor> {
  const editor = createProfileEditor(misha.id);
  // Only the latest editor's stop function is kept; a test that needs another editor closes the
  // earlier one first.
  closeEditor = editor.start();
  await eventually(() => expect(editor.store.getState().loading).toBe(false));
  return editor;
}

const status = (editor: ProfileEditor, text: string | RegExp) =>
  eventually(() => expect(editor.store.getState().status).toMatch(text));
/**
 * A removed draft reads as null, which makes the name undefined.
 */
const draftName = async () => (await readProfileDraft(misha.id))?.fields.name;

/**
 * Returns the spy on fetch, so a test can bring the network back with mockRestore and go on.
 */
function loseNetwork() {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  return jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
}

test('what is typed is saved after a pause, and what is typed meanwhile after the next', async () => {
  const editor = await openEditor();
  const fetched = jest.spyOn(globalThis, 'fetch');
  for (const name of ['Ми', 'Мих', 'Михаил']) {
    editor.change({ name });
    passTime(200);
  }
  // The last name is 200 ms old here and 700 ms old after the next step, which is when the save
  // begins.
  expect(fetched).not.toHaveBeenCalled();
  passTime(500);
  expect(editor.store.getState()).toMatchObject({ saving: true, status: 'Сохраняем…' });

  // Typed while the first save is under way: that one must still deliver the earlier name, and its
  // end must not remove the draft of this one.
  editor.change({ name: 'Михаил П.' });
  await eventually(async () => expect(await getRider(misha.id)).toMatchObject({ name: 'Михаил' }));
  await eventually(() => expect(useAuthStore.getState().profile?.name).toBe('Михаил'));
  expect(editor.store.getState()).toMatchObject({
    unsaved: true,
    status: 'Изменения сохраняются автоматически',
  });
  await expect(draftName()).resolves.toBe('Михаил П.');

  passTime(700);
  await status(editor, 'Изменения сохранены');
  expect(editor.store.getState().unsaved).toBe(false);
  await eventually(async () => expect(await draftName()).toBeUndefined());
  await expect(getRider(misha.id)).resolves.toMatchObject({
    name: 'Михаил П.',
    bio: 'Ездит давно',
    social_links: ['https://t.me/misha'],
  });
});

test('a wrong link keeps everything from being saved until it is mended', async () => {
  const editor = await openEditor();
  const [link] = editor.store.getState().links;
  editor.addLink('vk');
  // The first link gets a value that isn't accepted, while the blank vk one stays in the list
  // behind it.
  editor.changeLinks([{ ...link!, value: '7' }, ...editor.store.getState().links.slice(1)]);
  passTime(700);
  expect(editor.store.getState()).toMatchObject({
    failed: true,
    errors: { social_links: 'Проверьте выделенные соцсети.' },
  });
  // The list now has this link alone, without the blank one. The leading @ doesn't get into the
  // stored address.
  editor.changeLinks([{ ...link!, value: '@misha7' }]);
  passTime(700);
  await status(editor, 'Изменения сохранены');
  await expect(getRider(misha.id)).resolves.toMatchObject({
    social_links: ['https://t.me/misha7'],
  });
});

test('without a network the text stays, also for the next editor, which waits to be asked', async () => {
  const editor = await openEditor();
  const offline = loseNetwork();
  editor.change({ name: 'Михаил' });
  passTime(700);
  await status(editor, /^Не удалось сохранить изменения\. Проверьте подключение/);
  expect(editor.store.getState()).toMatchObject({ failed: true, unsaved: true });
  // A draft needs only the device, so leaving succeeds without a network.
  await expect(editor.leaveWithDraft()).resolves.toBe(true);
  closeEditor();

  const next = await openEditor();
  expect(next.store.getState()).toMatchObject({
    restored: true,
    form: { name: 'Михаил' },
    links: [{ network: 'telegram', value: 'misha' }],
  });
  offline.mockRestore();
  // Far more than the 700 ms pause, and with the network back: the old name on the server shows
  // that neither time nor closing sends a restored draft.
  passTime(5000);
  closeEditor();
  await expect(getRider(misha.id)).resolves.toMatchObject({ name: 'Миша' });

  const last = await openEditor();
  await last.save();
  expect(last.store.getState()).toMatchObject({ status: 'Изменения сохранены', restored: false });
  await expect(getRider(misha.id)).resolves.toMatchObject({ name: 'Михаил' });
  await expect(draftName()).resolves.toBeUndefined();
});

test('what was left as a draft during an earlier save waits to be asked, too', async () => {
  const editor = await openEditor();
  editor.change({ name: 'Михаил' });
  passTime(700);
  // The save of the name is already running, so this text gets only into the draft.
  editor.change({ bio: 'Ездит далеко' });
  await editor.leaveWithDraft();
  closeEditor();
  // The same editor starts again, not a new one, so it still has its unfinished save and finds the
  // draft beside it.
  closeEditor = editor.start();
  expect(editor.store.getState()).toMatchObject({ saving: true, restored: true });
  await eventually(() => expect(editor.isBusy()).toBe(false));
  await expect(getRider(misha.id)).resolves.toMatchObject({ name: 'Михаил', bio: 'Ездит давно' });
  await editor.save();
  expect(editor.store.getState()).toMatchObject({ status: 'Изменения сохранены', restored: false });
  await expect(getRider(misha.id)).resolves.toMatchObject({ bio: 'Ездит далеко' });
});

test('what another phone has saved meanwhile stays, also under a draft', async () => {
  const onOtherPhone = (fields: object) =>
    misha.client.from('profiles').update(fields).eq('id', misha.id);
  const editor = await openEditor();
  // Written past the editor, whose form still has the old bio and link. Sending the whole form
  // would put those back.
  await onOtherPhone({ bio: 'С другого телефона', social_links: ['https://vk.com/misha'] });
  editor.change({ name: 'Михаил' });
  passTime(700);
  await status(editor, 'Изменения сохранены');
  const merged = { name: 'Михаил', bio: 'С другого телефона' };
  await expect(getRider(misha.id)).resolves.toMatchObject({
    ...merged,
    social_links: ['https://vk.com/misha'],
  });
  expect(editor.store.getState()).toMatchObject({
    form: merged,
    links: [{ network: 'vk', value: 'misha' }],
  });

  const offline = loseNetwork();
  editor.change({ preferred_pace: 'Быстро' });
  await editor.leaveWithDraft();
  closeEditor();
  offline.mockRestore();
  // The draft contains the name Михаил too, but the rider changed only the pace since then, so the
  // newer name from the server has to win.
  await onOtherPhone({ name: 'Мишаня' });
  const next = await openEditor();
  await next.save();
  await expect(getRider(misha.id)).resolves.toMatchObject({
    name: 'Мишаня',
    preferred_pace: 'Быстро',
  });
});

test('a draft of before a text was added brings back the others and leaves that one alone', async () => {
  await misha.client.from('profiles').update({ home_track: 'Каменка' }).eq('id', misha.id);
  const editor = await openEditor();
  const offline = loseNetwork();
  editor.change({ bio: 'Новое' });
  await editor.leaveWithDraft();
  closeEditor();

  // Called only after the draft was written, so the draft has no home_track. The save must not
  // take that for an emptied text and wipe out Каменка.
  learnHomeTrack();
  const next = await openEditor();
  expect(next.store.getState()).toMatchObject({ restored: true, form: { bio: 'Новое' } });
  offline.mockRestore();
  await next.save();
  expect(next.store.getState().status).toBe('Изменения сохранены');
  await expect(getRider(misha.id)).resolves.toMatchObject({ bio: 'Новое', home_track: 'Каменка' });
});

test('after a change of the account nothing is sent, and the text waits for its rider', async () => {
  const editor = await openEditor();
  editor.change({ name: 'Михаил' });
  const olga = await backend.createRider('Ольга');
  await enter(olga);
  // The 700 ms pause hasn't passed, so the editor closes with an unsent change while another
  // account is signed in.
  closeEditor();
  // That nothing is sent can't be waited for with eventually; a wrong request gets this long to
  // arrive.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect(getRider(misha.id)).resolves.toMatchObject({ name: 'Миша' });
  await expect(getRider(olga.id)).resolves.toMatchObject({ name: 'Ольга' });
  await expect(draftName()).resolves.toBe('Михаил');
});

test('a photo is saved at once and beside the texts', async () => {
  const editor = await openEditor();
  const jpeg = [0xff, 0xd8, 0xff, 0xda, 0, 2, 1, 0xff, 0xd9];
  setImages({
    picked: { uri: 'photo', width: 800, height: 600 },
    encode: () => btoa(String.fromCharCode(...jpeg)),
  });
  await editor.pickAvatar();
  // The picked photo is 800 wide and is encoded at 512.
  expect(imageLog().encoded).toMatchObject([{ size: { width: 512 } }]);
  expect(editor.store.getState()).toMatchObject({
    avatarNotice: 'Аватар сохранён',
    avatarBusy: false,
    unsaved: false,
  });
  const { avatar_url: url } = (await getRider(misha.id))!;
  expect(url).toContain(`/rider-photos/${misha.id}/`);

  // A save of the texts must not bring back the avatar address from before the photo.
  editor.change({ name: 'Михаил' });
  passTime(700);
  await status(editor, 'Изменения сохранены');
  await expect(getRider(misha.id)).resolves.toMatchObject({ name: 'Михаил', avatar_url: url });

  loseNetwork();
  await editor.removeAvatar();
  // persistAvatar changes the form only after the server has agreed, so the old address is still
  // there.
  expect(editor.store.getState()).toMatchObject({ avatarFailed: true, form: { avatar_url: url } });
  jest.restoreAllMocks();
  await editor.removeAvatar();
  await expect(getRider(misha.id)).resolves.toMatchObject({ avatar_url: null });
});

test('the list of motorcycles follows the garage and keeps the card that is being filled in', async () => {
  // Each one is saved as the primary, so a later save takes the mark from the one before.
  const motorcycle = (id: string, model: string) =>
    saveMotorcycle(misha.id, {
      id,
      brand: 'KTM',
      model,
      engine_kind: 'combustion',
      engine_cc: 300,
      is_primary: true,
    });
  const models = () => editor.store.getState().form?.motorcycles.map(({ model }) => model);
  const first = randomUuid();
  await motorcycle(first, '300 EXC');
  const editor = await openEditor();
  editor.addMotorcycle();
  await motorcycle(randomUuid(), '250 SX');
  await useAuthStore.getState().fetchMotorcycles();
  // Listed cards keep their places, the blank one included, and a motorcycle new to the list comes
  // last.
  expect(models()).toEqual(['300 EXC', '', '250 SX']);
  expect(editor.store.getState().form?.motorcycles[0]?.is_primary).toBe(false);

  // Saved under the id of the blank card, so the stored motorcycle takes that card's place in the
  // middle and doesn't appear a second time.
  const { id } = editor.store.getState().form!.motorcycles[1]!;
  await motorcycle(id, '350 EXC-F');
  const offline = loseNetwork();
  await editor.refreshMotorcycles();
  expect(editor.store.getState().status).toMatch(/^Мотоцикл сохранён\. Не удалось обновить/);
  offline.mockRestore();
  await editor.refreshMotorcycles();
  expect(models()).toEqual(['300 EXC', '350 EXC-F', '250 SX']);
});

test('a failure says what it has to say to riders, and nothing technical', () => {
  const changed = 'Аккаунт изменился. Откройте редактор заново';
  expect(errorText(new Error(changed))).toBe(changed);
  // The known sentence counts only as the whole message; inside another text it gives way to the
  // general one.
  expect(errorText(new Error(`invalid input: "${changed}"`))).toMatch(/^Не удалось сохранить/);
});
