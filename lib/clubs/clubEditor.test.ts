/*
 * Drives the club editor, and the save attempt beneath it, against one test backend, and compares
 * the store's state with what the server holds. A new rider signs in before each test, so clubs
 * left by earlier tests don't show up in `clubs()`. `create` fills the form, picks a photo and
 * saves once. A failed save ends in the editor's state and not in a rejection, so the tests read
 * `step`, `error` and `created` afterwards.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { PUBLIC_TEXT_MESSAGE } from '@/lib/publicText/publicTextPolicy';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { setImages } from '@/test/platform/images';
import { signIn } from '@/test/signIn';

import { clubAvatar, getClub, saveClub } from './clubApi';
import { createClubEditor, type ClubEditorStore } from './clubEditor';
import type { ClubInput } from './clubInput';
import { ClubSaveAttempt, selectClubAvatar } from './clubSave';

const TIKHVIN = {
  latitude: 59.64,
  longitude: 33.54,
  city: 'Тихвин',
  region: 'Ленинградская область',
  country: 'Россия',
  label: 'Тихвин, Ленинградская область',
};
/**
 * Its `city` equals the city of `location`. The case with another town changes only the text, and
 * the form is refused because the two no longer agree.
 */
const FORM: ClubInput = {
  name: 'Лесная команда',
  description: '',
  city: 'Тихвин',
  location: TIKHVIN,
  discipline: 'enduro',
  admission: 'request',
};

let backend: TestBackend;
let olga: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  resetDevice();
  setImages({
    picked: { uri: 'photo', width: 512, height: 512 },
    encode: () => Buffer.from([0xff, 0xd8, 0xff, 0xda, 0, 2, 1, 0xff, 0xd9]).toString('base64'),
  });
  olga = await backend.createRider('Ольга');
  await signIn(olga);
});
afterEach(() => backend.trouble.clear());

/**
 * Reads the tables directly, so a club shows here even if the editor never got the answer to its
 * save.
 */
const clubs = async () => {
  const { rows } = await backend.db.query<{ name: string }>(
    `select c.name from private.clubs c join private.club_members m on m.club_id = c.id
     where m.profile_id = $1`,
    [olga.id],
  );
  return rows.map(({ name }) => name);
};

async function create(form: ClubInput = FORM): Promise<ClubEditorStore> {
  const editor = createClubEditor(olga.id);
  editor.change(form);
  await editor.pickPhoto();
  await editor.save();
  return editor;
}

test.each([
  // What fails, on which request, and whether the club is there by then.
  ['lost', 'club_save_v2', false],
  ['offline', 'club_save_v2', false],
  ['offline', 'club-avatars', true],
  ['lost', 'club-avatars', true],
  ['lost', 'club_command', true],
] as const)('%s %s: the next save ends what this one began', async (kind, request, created) => {
  // Only one request fails, so the second save can go through.
  backend.trouble.add(kind, 1, request);
  const editor = await create();
  // For a new club, `uncertain` is set when a save fails before the club is known to exist and the
  // error isn't a final refusal. In these cases it is therefore the opposite of `created`.
  expect(editor.store.getState()).toMatchObject({ step: 'retry', created, uncertain: !created });
  // In step `retry` the editor still holds its attempt, so this runs the same one again and
  // doesn't build another from the form.
  await editor.save();

  const { step, clubId } = editor.store.getState();
  expect(step).toBe('done');
  // Exactly one entry: the repeated save has not made a second club.
  await expect(clubs()).resolves.toEqual(['Лесная команда']);
  await expect(getClub(clubId)).resolves.toMatchObject({
    role: 'owner',
    location: TIKHVIN,
    member_count: 1,
    avatar_path: expect.stringMatching(new RegExp(`^${clubId}/.+\\.jpg$`)) as string,
  });
});

test.each([
  ['no name', { ...FORM, name: ' ' }, 'Название: от 2 до 80 символов.'],
  ['no place', { ...FORM, location: null }, 'Выберите город клуба на карте.'],
  ['a town of another place', { ...FORM, city: 'Луга' }, 'Выберите город на карте ещё раз.'],
  ['a rude name', { ...FORM, name: 'Хуй' }, `Название клуба: ${PUBLIC_TEXT_MESSAGE}`],
])('%s: says so and sends nothing', async (_what, form, error) => {
  // Besides the checks of the input itself, the editor asks for a place on the map only when the
  // club is new.
  const editor = await create(form);
  expect(editor.store.getState()).toMatchObject({ step: 'editing', busy: false, error });
  await expect(clubs()).resolves.toEqual([]);
  editor.change(FORM);
  expect(editor.store.getState().error).toBe('');
});

test('an edit gives way to what somebody else has saved meanwhile', async () => {
  const { clubId } = (await create()).store.getState();
  const editor = createClubEditor(olga.id, clubId);
  await editor.load();
  const { revision } = await getClub(clubId);
  // Saves past the editor, which still holds the revision it loaded. Its own save then names an
  // outdated one and ends in `conflict`.
  await saveClub(crypto.randomUUID(), clubId, 'edit', { ...FORM, name: 'Чаща', revision });

  editor.change({ ...FORM, name: 'Опушка' });
  await editor.save();
  expect(editor.store.getState()).toMatchObject({
    step: 'conflict',
    error: 'Данные клуба изменились. Обновите карточку.',
  });
  // Loading replaces the form with the server's, so the name typed before is lost and has to be
  // entered again below.
  await editor.load();
  expect(editor.store.getState()).toMatchObject({ step: 'editing', form: { name: 'Чаща' } });
  editor.change({ ...FORM, name: 'Опушка' });
  await editor.save();
  await expect(getClub(clubId)).resolves.toMatchObject({ name: 'Опушка' });
});

test('tells also after a change of the account that its work has ended', async () => {
  const editor = createClubEditor(olga.id);
  editor.change(FORM);
  // Not awaited: `busy` is set before `save` returns, so the account changes while the work is
  // still going on.
  const saved = editor.save();
  const ended = new Promise<void>((resolve) => {
    editor.store.subscribe(() => !editor.isBusy() && resolve());
  });
  setSocialAuthIdentity(null);
  await Promise.all([saved, ended]);
  // The outcome of the work is dropped for an account that is no longer current; only `busy` is
  // reset. Without that reset `ended` would never resolve.
  expect(editor.store.getState()).toMatchObject({ step: 'editing', error: '' });
});

test('a save sends nothing for another account, nor once the account has changed', async () => {
  const misha = await backend.createRider('Миша');
  // Both attempts are made while Olga is signed in: one names a rider who isn't, the other is
  // overtaken by the sign-out that follows. Signing in again with the same id doesn't revive it.
  const attempts = [misha, olga].map(
    ({ id }) => new ClubSaveAttempt(id, crypto.randomUUID(), FORM, null),
  );
  setSocialAuthIdentity(null);
  setSocialAuthIdentity(olga.id);
  for (const attempt of attempts) {
    await expect(attempt.run()).rejects.toThrow('account_changed');
  }
  await expect(clubs()).resolves.toEqual([]);
});

test('a club gets a picture by itself, or none when the rider picks none', async () => {
  const { clubId } = (await create()).store.getState();
  const path = await selectClubAvatar(clubId);
  expect(path).toMatch(new RegExp(`^${clubId}/.+\\.jpg$`));
  // Fetching the picture proves that the file was stored, and not merely that a path came back.
  await expect(fetch(clubAvatar(path)!)).resolves.toMatchObject({ status: 200 });
  setImages({ picked: null });
  await expect(selectClubAvatar(clubId)).resolves.toBeNull();
});

test('a new club whose id is taken gets another one', async () => {
  const editor = createClubEditor(olga.id);
  // The editor picks the id of a new club when it is created, long before the save, so the test
  // can occupy it first.
  const { clubId } = editor.store.getState();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Чужой', 'mx', 'invite')`,
    [clubId],
  );
  editor.change(FORM);
  await editor.save();
  // A conflict on a new club drops the attempt and draws another id, while the form stays. The
  // next save therefore succeeds without any further input.
  expect(editor.store.getState()).toMatchObject({ step: 'editing', created: false });
  await editor.save();
  expect(editor.store.getState().step).toBe('done');
  // The club that took the first id has no member rows, so it doesn't appear here.
  await expect(clubs()).resolves.toEqual(['Лесная команда']);
});
