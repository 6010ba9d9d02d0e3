import { whileAccount } from '@/lib/account/accountGuard';
import { keyValue } from '@/lib/platform/keyValue';
import { secureStore } from '@/lib/platform/secureStore';
import { takeTurns } from '@/lib/platform/turns';

import { parseStoredDraft, type FoundDraft, type StoredDraft } from './eventDraft';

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

/** The secure store can't tell its keys, and a deleted account shall leave nothing behind. */
const listOfKeys = (accountId: string) => `velq:events:drafts:${accountId}`;

async function keysOf(accountId: string): Promise<string[]> {
  return JSON.parse((await keyValue.getItem(listOfKeys(accountId))) ?? '[]') as string[];
}

async function rememberKey(accountId: string, key: string): Promise<void> {
  const keys = await keysOf(accountId);
  if (keys.includes(key)) return;
  await keyValue.setItem(listOfKeys(accountId), JSON.stringify([...keys, key]));
}

/** Deletes the account's unpublished events from this device. */
export async function purgeEventDrafts(accountId: string): Promise<void> {
  for (const key of await keysOf(accountId)) await secureStore.removeItem(key);
  await keyValue.removeItem(listOfKeys(accountId));
}

export interface DraftStore {
  read(): Promise<FoundDraft | null>;
  /** In the order of the calls; fails when the device refuses. */
  save(draft: StoredDraft): Promise<void>;
  remove(): Promise<void>;
}

export function openDraftStore(owner: DraftOwner): DraftStore {
  const key = keyOf(owner);
  const isCurrent = whileAccount(owner.accountId);
  const inTurn = takeTurns();
  let isKnown = false;
  return {
    read: async () => parseStoredDraft(await secureStore.getItem(key)),
    save: (draft) =>
      inTurn(async () => {
        if (!isCurrent()) return;
        if (!isKnown) await rememberKey(owner.accountId, key);
        isKnown = true;
        await secureStore.setItem(key, JSON.stringify(draft));
      }),
    remove: () => inTurn(() => secureStore.removeItem(key)),
  };
}
