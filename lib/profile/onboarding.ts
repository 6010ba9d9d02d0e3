import { ACCOUNT_CHANGED } from '@/lib/account/accountGuard';
import { normalizeStartNumber } from '@/lib/account/riderIdentity';
import { RiderError, riderText } from '@/lib/backend/failureText';
import { retryHomeAreaSync } from '@/lib/events/homeAreaStore';
import type { MotorcycleData } from '@/lib/motorcycles/motorcycleForm';
import { randomUuid } from '@/lib/platform/crypto';
import { keyValue } from '@/lib/platform/keyValue';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { saveMotorcycle, saveRider } from '@/lib/social/riderApi';

import type { Discipline, Experience } from './riderLabels';

interface OnboardingAnswers {
  name: string;
  startNumber: string;
  place: PickedPlace;
  /** In the order in which the rider chose them. */
  disciplines: Discipline[];
  experience: Experience;
  motorcycle: MotorcycleData | null;
}

const INTERESTS: Record<Discipline, string> = { enduro: 'Эндуро', mx: 'MX' };

/**
 * Saves a new rider's answers; the last write is the one that ends onboarding. Everything may be
 * repeated after a failure, also when the app was closed in between: the motorcycle keeps its id.
 */
export function createOnboarding(profile: Profile) {
  const motorcycleKey = `onboarding-motorcycle:${profile.id}`;

  const assertSameAccount = () => {
    if (useAuthStore.getState().profile?.id !== profile.id) {
      throw new RiderError(ACCOUNT_CHANGED, 'Аккаунт изменился. Откройте приложение заново.');
    }
  };

  return async function finish(answers: OnboardingAnswers): Promise<void> {
    const { name, startNumber, place, disciplines, experience, motorcycle } = answers;
    await saveRider({
      id: profile.id,
      name: name.trim(),
      start_number: normalizeStartNumber(startNumber),
      city: place.city,
      region: place.region,
      avatar_url: profile.avatar_url,
      bio: profile.bio ?? '',
      preferred_pace: profile.preferred_pace ?? '',
      social_links: profile.social_links,
      experience,
      disciplines,
      motorcycles: [],
    });
    // The city is now also where the rider looks for events, which is what they see next.
    await retryHomeAreaSync();
    assertSameAccount();
    if (motorcycle) {
      const { brand, model } = motorcycle;
      const { motorcycles } = useAuthStore.getState();
      // The rider may have chosen another model since the last attempt.
      const first = await keyValue.getItem(motorcycleKey);
      const earlier = motorcycles.find((known) =>
        first ? known.id === first : known.brand === brand && known.model === model,
      );
      const id = first ?? earlier?.id ?? randomUuid();
      await keyValue.setItem(motorcycleKey, id);
      await saveMotorcycle(profile.id, { ...earlier, ...motorcycle, id, is_primary: true });
      await useAuthStore.getState().fetchMotorcycles();
    }
    assertSameAccount();
    await useAuthStore.getState().updateProfile({
      interests: disciplines.map((discipline) => INTERESTS[discipline]),
      onboarding_completed: true,
    });
    await keyValue.removeItem(motorcycleKey).catch(() => {});
  };
}

/** Why the answers could not be saved, in the rider's words. */
export function onboardingError(error: unknown): string {
  const otherwise =
    'Не удалось завершить настройку. Проверьте подключение и повторите. Заполненные поля сохранены на экране.';
  return publicTextServerError(error) ?? riderText(error, [ACCOUNT_CHANGED], otherwise);
}
