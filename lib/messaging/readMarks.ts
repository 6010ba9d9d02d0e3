import { getSocialAuthIdentity } from '@/lib/account/identity';

import { contextKey, type MessengerContext } from './messagePayload';
import { readCache, saveCache } from './messagesCache';
import { readMessagingDB } from './messagesDatabase';
import { messengerRPC, refArgs } from './messengerApi';
import { announce } from './messengerEvents';

/* How far the rider has read in each chat. A mark waits on this device until the server knows it. */

const KEY = 'messenger-read:';

async function waitingMark(owner: string, context: MessengerContext): Promise<number> {
  return Number((await readCache(owner, KEY + contextKey(context))) ?? 0);
}

async function sendMark(owner: string, context: MessengerContext): Promise<void> {
  const mark = await waitingMark(owner, context);
  if (!mark) return;
  await messengerRPC('messenger_read', {
    ...refArgs(context),
    p_seq: mark,
    p_expected_owner: owner,
  });
  announce('read');
  // The rider may have read on meanwhile.
  if ((await waitingMark(owner, context)) === mark) {
    await saveCache(owner, KEY + contextKey(context), 0);
  }
}

export async function markMessengerRead(
  owner: string,
  context: MessengerContext,
  seq: number,
): Promise<void> {
  const mark = Math.max(await waitingMark(owner, context), seq);
  await saveCache(owner, KEY + contextKey(context), mark);
  await sendMark(owner, context);
}

let round: Promise<void> | null = null;

/**
 * Sends all marks that still wait; the first failure ends it. Each message that goes out asks for
 * this: on a slow line they share one round.
 */
export function sendReadMarks(): Promise<void> {
  round ??= sendWaitingMarks().finally(() => {
    round = null;
  });
  return round;
}

async function sendWaitingMarks(): Promise<void> {
  const owner = getSocialAuthIdentity();
  if (!owner) return;
  const database = await readMessagingDB();
  const rows = await database.getAllAsync<{ key: string }>(
    `SELECT key FROM dm_cache WHERE owner = ? AND key >= 'messenger-read:' AND key < 'messenger-read;'
     AND payload <> '0'`,
    [owner],
  );
  for (const { key } of rows) {
    const [kind, id = ''] = key.slice(KEY.length).split(':');
    if (kind === 'direct' || kind === 'event' || kind === 'team')
      await sendMark(owner, { kind, id });
  }
}
