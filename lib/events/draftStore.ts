import { whileAccount } from '@/lib/account/accountGuard';
import { secureStore } from '@/lib/platform/secureStore';
import { takeTurns } from '@/lib/platform/turns';

import { parseStoredDraft, type StoredDraft } from './eventDraft';

/*
 * The unpublished event of a rider, kept on the device with each keystroke. An event for one rider or
 * club has a draft of its own.
 */

interface DraftOwner {
  accountId: string;
  inviteeId?: string;
  clubId?: string;
}

function keyOf({ accountId, inviteeId, clubId }: DraftOwner): string {
  const whose = inviteeId ? `_invite_${inviteeId}` : clubId ? `_club_${clubId}` : '';
  return `social_event_draft_${accountId}${whose}`;
}

export interface DraftStore {
  read(): Promise<StoredDraft | null>;
  /** In the order of the calls; fails when the device refuses. */
  save(draft: StoredDraft): Promise<void>;
  remove(): Promise<void>;
}

export function openDraftStore(owner: DraftOwner): DraftStore {
  const key = keyOf(owner);
  const isCurrent = whileAccount(owner.accountId);
  const inTurn = takeTurns();
  return {
    read: async () => parseStoredDraft(await secureStore.getItem(key)),
    save: (draft) =>
      inTurn(async () => {
        if (isCurrent()) await secureStore.setItem(key, JSON.stringify(draft));
      }),
    remove: () => inTurn(() => secureStore.removeItem(key)),
  };
}
