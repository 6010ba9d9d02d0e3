/*
 * Saves profiles, a motorcycle, names and photos on a test backend and reads them back as others
 * would get them. Миша is signed in once and stays so; Ольга serves as the other account. The
 * tests share his stored profile, so what one saves is what the next starts from. edited()
 * supplies a complete profile, of which a test changes only what it is about. Failures come from a
 * spy on fetch, from backend.trouble or from a suspension, and the tests look at the message as
 * well as at what was stored.
 */
import { onboardingError } from '@/lib/profile/onboarding';
import { errorText } from '@/lib/profile/profileEditor';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { addHomeTrack, learnHomeTrack } from '@/test/homeTrack';
import { signIn } from '@/test/signIn';

import {
  getRider,
  listRiders,
  saveMotorcycle,
  saveRider,
  saveRiderAvatar,
  saveRiderIdentity,
  type RiderProfile,
} from './riderApi';

let backend: TestBackend;
let misha: TestRider;
let olga: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  // The database has the extra text from the start, while the app learns of it only in the middle
  // of the test about unknown texts.
  await addHomeTrack(backend);
  misha = await backend.createRider('Миша', { start_number: '007' });
  olga = await backend.createRider('Ольга');
  await signIn(misha);
});
afterAll(() => backend.close());

/**
 * The spaces and the capitals in the link let the first test see that a save tidies them.
 * start_number is left out on purpose: a save without it keeps the stored number, which is why
 * '007' is still expected there.
 */
const edited = (changes: Partial<RiderProfile> = {}): RiderProfile => ({
  id: misha.id,
  name: ' Миша ',
  avatar_url: null,
  city: 'Тверь',
  region: ' Тверская область ',
  disciplines: ['mx'],
  experience: 'advanced',
  preferred_pace: 'Быстро',
  bio: 'Ездит давно',
  social_links: ['HTTPS://Rider.Example'],
  motorcycles: [],
  ...changes,
});

test('what a rider saves is what others see', async () => {
  await saveRider(edited());
  // An electric engine has no displacement, so the 300 given here must come back as null.
  await saveMotorcycle(misha.id, {
    id: '33333333-3333-4333-8333-333333333333',
    brand: ' KTM ',
    model: 'Freeride E',
    engine_kind: 'electric',
    engine_cc: 300,
    is_primary: true,
  });
  await expect(getRider(misha.id)).resolves.toMatchObject({
    name: 'Миша',
    start_number: '007',
    city: 'Тверь',
    region: 'Тверская область',
    disciplines: ['mx'],
    experience: 'advanced',
    social_links: ['https://rider.example/'],
    motorcycles: [{ brand: 'KTM', engine_cc: null, is_primary: true }],
  });
  // The search ignores outer spaces and case, so ' ольга ' finds Ольга.
  const filters = { search: ' ольга ', region: '', discipline: '', experience: '' };
  await expect(listRiders(filters)).resolves.toMatchObject([{ id: olga.id }]);
});

test('the place where someone rides survives a change of the profile', async () => {
  const preferences = misha.client.from('social_preferences');
  // Kept before the spy takes its place, so that the mock can pass requests on without calling
  // itself.
  const answer = globalThis.fetch;
  const requests = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await answer(input, init);
    // Another phone, right after the save has read the row.
    const isRead = init?.method === 'GET' && String(input).includes('social_preferences');
    // Changes the row between the read and the write of the save. The update is not a GET, so it
    // cannot set off another one.
    if (isRead) await preferences.update({ region: 'Карелия' }).eq('profile_id', misha.id);
    return response;
  });
  // An empty start_number clears the number, unlike a missing one. With preserveAvatar the photo
  // passed in is ignored and the stored one, null here, remains.
  await saveRider(
    edited({ region: 'Москва', start_number: '', avatar_url: 'https://a.example/1' }),
    {
      preserveAvatar: true,
    },
  );
  requests.mockRestore();
  const { data } = await preferences.select('region, profile_region').single();
  // The save writes only profile_region. Had it sent back the whole row as it had read it,
  // 'Карелия' from the other phone would be lost.
  expect(data).toEqual({ region: 'Карелия', profile_region: 'Москва' });
  await expect(getRider(misha.id)).resolves.toMatchObject({ start_number: null, avatar_url: null });
});

test('a save leaves a text alone that it does not know, and writes it when it does', async () => {
  // Written past the app, which does not know this field yet; the save that follows must not clear
  // it.
  await misha.client.from('profiles').update({ home_track: 'Каменка' }).eq('id', misha.id);
  await saveRider(edited({ bio: 'Новое' }));
  await expect(getRider(misha.id)).resolves.toMatchObject({ bio: 'Новое', home_track: 'Каменка' });

  learnHomeTrack();
  // The field is known by now, but edited() does not contain it, and a missing text is left as it
  // is.
  await saveRider(edited());
  await expect(getRider(misha.id)).resolves.toMatchObject({ home_track: 'Каменка' });
  // home_track is not part of RiderProfile. Spreading it from an object of its own gets it past
  // the compiler's check for unknown fields.
  await saveRider({ ...edited(), ...{ home_track: ' Орёл ' } });
  await expect(getRider(misha.id)).resolves.toMatchObject({ home_track: 'Орёл' });
  // Twelve characters are too many for this text, and it is refused with the same message as the
  // built-in ones.
  await expect(saveRider({ ...edited(), ...{ home_track: 'Очень длинно' } })).rejects.toThrow(
    'Сократите имя, город, регион или описание',
  );
});

test('name and number can be saved alone, and so can the photo', async () => {
  // The number is text: '0070' keeps its zeros and does not turn into 70.
  await saveRiderIdentity(misha.id, ' Мишка ', '0070');
  const photo = `${backend.url}/storage/v1/object/public/rider-photos/${misha.id}/1.jpg`;
  await saveRiderAvatar(misha.id, photo);
  await expect(getRider(misha.id)).resolves.toMatchObject({
    name: 'Мишка',
    start_number: '0070',
    avatar_url: photo,
    city: 'Тверь',
  });
});

test.each<[Partial<RiderProfile>, string]>([
  [{ bio: 'Сука' }, 'В тексте есть недопустимое выражение.'],
  [{ name: 'Райдер' }, 'Выберите своё имя или ник вместо «Райдер».'],
  [{ start_number: '12345' }, 'Введите от 1 до 4 цифр или оставьте поле пустым.'],
  [{ city: ' ' }, 'Укажите имя, город и регион'],
  [{ bio: 'я'.repeat(2001) }, 'Сократите имя, город, регион или описание'],
  [
    { social_links: Array(6).fill('https://a.example') },
    'Добавьте до пяти корректных HTTPS ссылок',
  ],
  [{ social_links: ['http://a.example'] }, 'Добавьте до пяти корректных HTTPS ссылок'],
  [{ experience: null }, 'Выберите опыт и хотя бы одну дисциплину'],
  [{ disciplines: [] }, 'Выберите опыт и хотя бы одну дисциплину'],
])('wrong profile %# is refused before anything is saved', async (change, message) => {
  // The region is a marker, set last so that no case can override it. If a save had stored its
  // part before refusing, 'Нигде' would show up in the profile.
  await expect(saveRider(edited({ ...change, region: 'Нигде' }))).rejects.toThrow(message);
  await expect(getRider(misha.id)).resolves.not.toMatchObject({ region: 'Нигде' });
});

test('nobody writes for another account', async () => {
  const changed = 'Аккаунт изменился. Откройте редактор заново';
  // Миша is signed in, so an id of Ольга means that the editor was opened under another account.
  await expect(saveRider(edited({ id: olga.id }))).rejects.toThrow(changed);
  await expect(saveRiderIdentity(olga.id, 'Оля', '1')).rejects.toThrow(changed);
  await expect(saveRiderAvatar(olga.id, 'https://a.example/1')).rejects.toThrow(changed);
});

test('a silent backend ends a save, but is no change of the account', async () => {
  const changed = await saveRiderIdentity(olga.id, 'Оля', '1').catch((error: unknown) => error);
  // Makes one request for the current user fail. The save above had its answer and knew that the
  // account differs; the one below cannot tell, and must blame the connection instead.
  backend.trouble.add('unavailable', 1, '/auth/v1/user');
  const unasked = await saveRiderIdentity(misha.id, 'Миша', '1').catch((error: unknown) => error);
  // Both screens turn errors into text by their own function, and each has to keep the two cases
  // apart.
  for (const textOf of [onboardingError, errorText]) {
    expect(textOf(changed)).toMatch('Аккаунт изменился');
    expect(textOf(unasked)).toMatch('Проверьте подключение и повторите');
  }
});

test('a suspended rider reads why new words are not saved', async () => {
  // The time is pasted in as SQL, not passed as a value: 'now()' suspends from this moment and
  // 'null' lifts it.
  const suspend = (time: string) =>
    backend.db.query(
      `insert into private.community_members (profile_id, suspended_at) values ($1, ${time})
       on conflict (profile_id) do update set suspended_at = excluded.suspended_at`,
      [misha.id],
    );
  await suspend('now()');
  const refusal = await saveRider(edited({ bio: 'Пишите мне' })).catch((error: unknown) => error);
  expect(errorText(refusal)).toMatch(/^Модератор ограничил/);
  // Lifted again, because the next test needs Миша to be able to save.
  await suspend('null');
});

test('a save that breaks off half-way says how far it came', async () => {
  // Fails one request to the profiles table. The preferences are written before it, so they are
  // already saved when the save breaks off, and the message says just that.
  backend.trouble.add('unavailable', 1, '/profiles?id=');
  await expect(saveRider(edited({ city: 'Ржев' }))).rejects.toThrow(
    'Настройки опыта сохранены, профиль пока не сохранён. Повторите попытку',
  );
  // The city belongs to the part that failed, so it is still the one from earlier saves.
  await expect(getRider(misha.id)).resolves.toMatchObject({ city: 'Тверь' });
});
