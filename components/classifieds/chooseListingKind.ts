/*
 * Asks whether the new listing is goods or a service, then opens the editor with that kind.
 */
import { router } from 'expo-router';

import { getSocialAuthEpoch } from '@/lib/account/identity';
import { sameAccount } from '@/lib/classifieds/classifiedsAccess';
import type { ListingKind } from '@/lib/classifieds/listing';
import { showAlert } from '@/lib/platform/alerts';

/** The first step of a new listing. */
export function chooseListingKind(owner: string): void {
  const epoch = getSocialAuthEpoch();
  // Returns a press handler for one kind. The account is compared at the press, with the epoch
  // from when the alert opened, so an answer given after switching accounts does nothing.
  const begin = (kind: ListingKind) => () => {
    if (sameAccount(owner, epoch)) router.push({ pathname: '/classifieds/edit', params: { kind } });
  };
  showAlert(
    'Создать объявление',
    'Что вы предлагаете?',
    [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Товар', onPress: begin('goods') },
      { text: 'Услуга', onPress: begin('service') },
    ],
    { cancelable: true },
  );
}
