import { whileAccount } from '@/lib/account/accountGuard';
import { deletePath, documentDirectory, fileExists, readText } from '@/lib/platform/files';

import { parseEventQueue } from './chatOutbox';
import { queueStorage } from './directMessageStorage';
import { clearLegacyEventQueue, readLegacyEventQueue } from './eventChatOutbox';
import { getDraft, readCache, saveCache, saveDraft } from './messagesCache';
import { messengerStorage, type MessengerOutboxItem } from './outbox';

/** The first versions had one file for whoever was signed in. Another account's stays. */
const OLDEST_QUEUE = `${documentDirectory}velq-chat-outbox.json`;

async function readOldestQueue(owner: string) {
  const text = (await fileExists(OLDEST_QUEUE)) ? await readText(OLDEST_QUEUE) : null;
  return parseEventQueue(text, owner);
}

/** Older items were plain texts. */
function takenOver(
  item: Omit<MessengerOutboxItem, 'legacy' | 'payload' | 'files'>,
  body: string,
): MessengerOutboxItem {
  return { ...item, legacy: true, payload: { v: 2, kind: 'text', text: body }, files: [] };
}

/** Moves what earlier versions had not sent into the outbox, once for each account. */
export async function importOlderQueues(owner: string): Promise<void> {
  const isCurrent = whileAccount(owner);
  if (!isCurrent() || (await readCache(owner, 'messenger-imported'))) return;
  const known = new Set((await messengerStorage.list(owner)).map(({ id }) => id));

  for (const { id, peer, body, created, state, error, retryAt } of await queueStorage.list(owner)) {
    if (!isCurrent()) return;
    if (!known.has(id)) {
      await messengerStorage.put(
        takenOver(
          {
            id,
            owner,
            context: { kind: 'direct', id: '' },
            peer,
            created,
            state: state === 'pending' ? 'pending' : 'failed',
            error: error ?? '',
            retryAt: retryAt ?? 0,
          },
          body,
        ),
      );
    }
    await queueStorage.remove(owner, id);
  }

  const older = await readOldestQueue(owner);
  const { messages, drafts } = readLegacyEventQueue(owner);
  for (const message of [...older.messages, ...messages]) {
    if (!isCurrent()) return;
    if (known.has(message.id)) continue;
    await messengerStorage.put(
      takenOver(
        {
          id: message.id,
          owner,
          context: { kind: 'event', id: message.event_id },
          created: Date.parse(message.created_at),
          state: 'failed',
          error: message.error || 'Отправка не подтверждена. Можно повторить.',
          retryAt: 0,
        },
        message.body,
      ),
    );
  }
  for (const [eventId, text] of Object.entries({ ...older.drafts, ...drafts })) {
    const key = `event:${eventId}`;
    if (!isCurrent()) return;
    if (!(await getDraft(owner, key))) await saveDraft(owner, key, text);
  }
  if (!isCurrent()) return;
  clearLegacyEventQueue(owner);
  if (older.userId === owner) await deletePath(OLDEST_QUEUE);
  await saveCache(owner, 'messenger-imported', true);
}
