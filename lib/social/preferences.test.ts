/*
 * Checks saving of preferences against a test backend, with a new signed-in rider for each test.
 * It covers refused rows, the order of writes, the outcome of setting up pushes and a change of
 * account.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { signIn } from '@/test/signIn';

import {
  changePreferences,
  newSocialPreferences,
  savePreferences,
  savePreferencesAndConfigurePush,
  type SocialPreferences,
} from './preferences';

let backend: TestBackend;
let anna: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  anna = await backend.createRider('Анна');
  await signIn(anna);
});

/**
 * A valid row to start from: the region is filled in because a save refuses a blank one.
 */
const row = (changes: Partial<SocialPreferences> = {}): SocialPreferences => ({
  ...newSocialPreferences(anna.id, 'Ирбит'),
  region: 'Свердловская область',
  ...changes,
});

// Each case breaks one rule only. Half a point counts as a place that was begun, and a region of
// spaces is empty once trimmed.
test.each<[string, Partial<SocialPreferences>]>([
  ['Выберите место для выездов рядом на карте.', { ride_latitude: 57.67, ride_longitude: null }],
  ['Введите радиус от 1 до 20 000 км.', { ride_radius_km: 12.5 }],
  ['Укажите регион и дисциплину', { region: '  ' }],
  ['Укажите регион и дисциплину', { disciplines: [] }],
])('refuses with "%s"', async (text, changes) => {
  await expect(savePreferences(row(changes))).rejects.toThrow(text);
});

test('keeps names tidy, and writes of one rider in their order', async () => {
  const regions = [' Тверская область', '', 'Карелия', 'Тверская область '];
  const whole = savePreferences(row({ ride_regions: regions, experience: 'advanced' }));
  // Begun without waiting for the first save. The queue per profile makes it run second, so it
  // finds the stored row and its 'advanced' survives.
  const narrow = changePreferences(anna.id, { city: 'Каменка' });
  expect((await whole).ride_regions).toEqual(['Тверская область', 'Карелия']);
  expect(await narrow).toMatchObject({ city: 'Каменка', experience: 'advanced' });
});

// In the last case nearby_ride_push is still true, but it counts only together with
// discovery_enabled, so pushes aren't set up and the answer is null.
test.each<[string, Partial<SocialPreferences>, () => Promise<boolean>, boolean | null]>([
  ['sets up pushes', {}, async () => true, true],
  ['stays saved when the phone refuses', {}, () => Promise.reject(new Error('denied')), false],
  [
    'asks for none when the rider wants to hear of nothing',
    { discovery_push: false, event_push: false, discovery_enabled: false },
    async () => true,
    null,
  ],
])('%s', async (_, changes, configurePush, pushAvailable) => {
  const saved = await savePreferencesAndConfigurePush(row(changes), configurePush);
  expect(saved).toMatchObject({ pushAvailable, preferences: { city: 'Ирбит' } });
});

// The account counts as changed from the start, so the first check throws before any write is
// queued.
test('an account that has changed writes nothing more', async () => {
  const saving = savePreferencesAndConfigurePush(
    row(),
    async () => true,
    () => false,
  );
  await expect(saving).rejects.toThrow('Аккаунт изменился');
});
