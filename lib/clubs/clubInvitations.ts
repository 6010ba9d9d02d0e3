import { captureAccount } from '@/lib/account/accountGuard';
import { randomUuid } from '@/lib/platform/crypto';

import { clubCommand } from './clubApi';
import { clubError } from './clubErrors';
import { MOST_CLUB_PEOPLE } from './clubPeople';

/** One friend among those who are being invited. */
export interface ClubInviteItem {
  id: string;
  /** Stays the same when the invitation is sent again. */
  command: string;
  status: 'waiting' | 'sent' | 'error';
  error?: string;
}

export function inviteSelection(ids: readonly string[]): ClubInviteItem[] {
  return [...new Set(ids)].map((id) => ({ id, command: randomUuid(), status: 'waiting' }));
}

/** Sends one invitation after the other, those that went through before not again. */
export async function sendClubInvitations(
  owner: string,
  clubId: string,
  items: readonly ClubInviteItem[],
  onUpdate: (item: ClubInviteItem) => void,
): Promise<void> {
  const account = captureAccount(owner);
  if (items.length > MOST_CLUB_PEOPLE) throw new Error('Можно пригласить до 100 человек.');
  for (const item of items.filter(({ status }) => status !== 'sent')) {
    account.assertCurrent();
    const failure = await clubCommand(item.command, clubId, 'invite', { peer: item.id }).then(
      () => undefined,
      clubError,
    );
    account.assertCurrent();
    onUpdate({ ...item, status: failure ? 'error' : 'sent', error: failure });
  }
}
