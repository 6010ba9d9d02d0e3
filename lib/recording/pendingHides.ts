import { keyValue } from '@/lib/platform/keyValue';
import { takeTurns } from '@/lib/platform/turns';

/*
 * The groups that still have to hear that this rider is hidden. Stored before the server is asked,
 * so that neither a crash nor a dead network leaves the rider on a map.
 */

const privacyKey = (accountId: string) => `recording-hide:${accountId}`;
const inTurn = takeTurns();

export async function pendingHides(accountId: string): Promise<string[]> {
  const stored = await keyValue.getItem(privacyKey(accountId));
  if (!stored) return [];
  try {
    const list: unknown = JSON.parse(stored);
    return Array.isArray(list) ? list.filter((id) => typeof id === 'string') : [];
  } catch {
    return [stored];
  }
}

function change(accountId: string, update: (groupIds: string[]) => string[]): Promise<void> {
  return inTurn(async () => {
    const groupIds = update(await pendingHides(accountId));
    if (groupIds.length === 0) await keyValue.removeItem(privacyKey(accountId));
    else await keyValue.setItem(privacyKey(accountId), JSON.stringify(groupIds));
  });
}

export const addPendingHide = (accountId: string, groupId: string) =>
  change(accountId, (known) => [...new Set([...known, groupId])]);

export const removePendingHide = (accountId: string, groupId: string) =>
  change(accountId, (known) => known.filter((id) => id !== groupId));
