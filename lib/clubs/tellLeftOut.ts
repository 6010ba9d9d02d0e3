import { showAlert } from '@/lib/platform/alerts';

import type { ClubPerson } from './clubPeople';

/** Says whom the server couldn't invite, and not why: that may be between the two riders. */
export function tellLeftOut(chosen: readonly ClubPerson[], leftOut: readonly string[] = []): void {
  const names = chosen.filter(({ id }) => leftOut.includes(id)).map(({ name }) => name);
  if (names.length === 0) return;
  showAlert(
    'Приглашены не все',
    `Сейчас нельзя пригласить: ${names.join(', ')}. Остальные получили приглашение.`,
  );
}
