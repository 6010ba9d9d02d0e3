/*
 * Runs onboarding twice against a test backend, the first time with a failure at its end, and
 * checks that the second attempt takes over the motorcycle of the first.
 */
import { useAuthStore } from '@/lib/signIn/authStore';
import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { signIn } from '@/test/signIn';

import { createOnboarding } from './onboarding';

let backend: TestBackend;
beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());

test('who closes the app after a failure and begins anew has one motorcycle all the same', async () => {
  const rider = await backend.createRider('Костя', { onboarding_completed: false });
  await signIn(rider);
  const begin = async (model: string, failures: number) => {
    await useAuthStore.getState().fetchProfile();
    // Aimed at the last write of finish, so the motorcycle and its id in keyValue are stored
    // before the attempt fails.
    backend.trouble.add('offline', failures, 'onboarding_completed');
    const finish = createOnboarding(useAuthStore.getState().profile!);
    return finish({
      name: 'Костя',
      startNumber: '',
      place: {
        latitude: 55.1,
        longitude: 38.8,
        city: 'Коломна',
        region: 'Московская область',
        country: 'Россия',
        label: 'Коломна',
      },
      disciplines: ['mx'],
      experience: 'beginner',
      motorcycle: { brand: 'KTM', model, engine_kind: 'combustion', engine_cc: 293 },
    });
  };
  await expect(begin('250 SX', 1)).rejects.toBeTruthy();
  // Another model than before: a lookup by brand and model would miss the 250 SX, so only the kept
  // id ties the attempts together.
  await begin('300 EXC', 0);
  const { profile, motorcycles } = useAuthStore.getState();
  expect(profile).toMatchObject({ onboarding_completed: true, interests: ['MX'] });
  expect(motorcycles).toMatchObject([{ model: '300 EXC', is_primary: true }]);
});
