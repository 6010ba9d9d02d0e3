import { captureAccount, whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { subscribeNetworkState } from '@/lib/platform/network';
import { serverTime } from '@/lib/time/serverTime';

import { clearContext, storeConfirmedHistory } from './historyCache';
import { removeLocalMedia } from './localMedia';
import {
  contextKey,
  validatePayload,
  type MessagePayload,
  type MessengerContext,
} from './messagePayload';
import { getDraft, readCache, saveDraft } from './messagesCache';
import { whileMessaging } from './messagingGuard';
import { fetchContext, isAccessLost, messengerRPC } from './messengerApi';
import { MessengerEngine } from './messengerEngine';
import { announce } from './messengerEvents';
import type { MessengerContextMeta, MessengerMessage } from './messengerMessage';
import { importOlderQueues } from './olderQueues';
import {
  draftKey,
  enqueueMessenger,
  messengerStorage,
  type MediaFile,
  type MessengerOutboxItem,
} from './outbox';
import { prepareMedia } from './prepareMedia';
import { sendReadMarks } from './readMarks';
import { listInOrder, noticeNetwork, sendInOrder } from './sendInOrder';
import { asPassingFailure } from './sendItem';

export { subscribeMessenger, type MessengerEvent } from './messengerEvents';
export { markMessengerRead } from './readMarks';
export { watchMessenger } from './watchMessenger';

/* What riders write leaves the device through here, in all kinds of chats. */

const FLUSH_MS = 15_000;

/** Ends the waits for files that the server still checks. */
const processing = new Map<string, () => void>();

async function keepEcho(
  owner: string,
  message: MessengerMessage,
  { peer }: MessengerOutboxItem,
): Promise<void> {
  const isCurrent = whileMessaging(owner);
  await storeConfirmedHistory(owner, message);
  if (isCurrent()) announce({ type: 'confirmed', owner, message, peer });
}

function flushAfterProcessing({ owner, id }: MessengerOutboxItem, delayMs: number): void {
  const key = `${owner}:${id}`;
  const isSameAccount = whileAccount(owner);
  processing.get(key)?.();
  const cancel = after(delayMs, () => {
    processing.delete(key);
    if (messengerAccount === owner && isSameAccount() && getAppActivity() === 'active') {
      void flushMessenger();
    }
  });
  processing.set(key, cancel);
}

const engine = new MessengerEngine({
  storage: { ...messengerStorage, list: (owner) => listInOrder(owner, isSending) },
  identity: getSocialAuthIdentity,
  epoch: getSocialAuthEpoch,
  now: serverTime,
  prepare: (item, isCurrent) =>
    asPassingFailure(isCurrent, () => prepareMedia(item, isCurrent, announce)),
  send: sendInOrder,
  confirmed: keepEcho,
  released: ({ owner, files }) => removeLocalMedia(owner, files),
  changed: announce,
  failed: (item, error) => {
    if (isAccessLost(error) && !item.peer) void forgetIfLost(item);
  },
  processing: flushAfterProcessing,
});

function isSending(owner: string, id: string): boolean {
  return engine.isRunning(owner, id);
}

let messengerAccount: string | null = null;
let importing: Promise<void> = Promise.resolve();
let stopFlushing = () => {};

/** Points the outbox at the account, and sends what waits there now, every 15 seconds and with the network. */
export function setMessengerAccount(accountId: string | null): void {
  if (accountId === messengerAccount) return;
  messengerAccount = accountId;
  for (const cancel of processing.values()) cancel();
  processing.clear();
  stopFlushing();
  stopFlushing = () => {};
  if (accountId) {
    void startImport(accountId);
    const flushInFront = () => {
      if (getAppActivity() === 'active') void flushMessenger();
    };
    const stops = [
      every(FLUSH_MS, flushInFront),
      subscribeAppActivity(flushInFront),
      // Each sign of a network counts: what waits is worth a try, and nothing is asked without it.
      subscribeNetworkState(({ isConnected }) => {
        if (!isConnected) return;
        noticeNetwork();
        flushInFront();
      }),
    ];
    stopFlushing = () => stops.forEach((stop) => stop());
    void flushMessenger();
  }
  announce();
}

function startImport(accountId: string): Promise<void> {
  importing = importOlderQueues(accountId);
  // Whoever flushes next learns of a failure, and tries again.
  importing.catch(() => {});
  return importing;
}

/** Nothing is sent before the older messages are in the queue: they were written first. */
async function finishImport(): Promise<boolean> {
  try {
    await importing;
    return true;
  } catch {
    const owner = getSocialAuthIdentity();
    if (!owner) return false;
    await startImport(owner);
    return true;
  }
}

/** Sends what is due. Never fails: what goes wrong stands at the messages. */
export async function flushMessenger(): Promise<void> {
  try {
    if (!(await finishImport())) return;
    await engine.flush();
    await sendReadMarks();
  } catch {
    announce();
  }
}

/** Answers the message as it stands in the outbox; `peer` is a rider without a conversation yet. */
export async function sendMessenger(
  owner: string,
  context: MessengerContext,
  payload: MessagePayload,
  files: MediaFile[] = [],
  peer?: string,
): Promise<MessengerOutboxItem> {
  captureAccount(owner);
  validatePayload(payload);
  // A stranger is asked with a few words first.
  if (peer && (payload.kind !== 'text' || payload.replyToId)) throw new Error('dm_accept_required');
  const item: MessengerOutboxItem = {
    id: randomUuid(),
    owner,
    context,
    ...(peer && { peer }),
    payload,
    files,
    created: serverTime(),
    state: 'pending',
    error: '',
    retryAt: 0,
  };
  await enqueueMessenger(item);
  announce();
  void flushMessenger();
  return item;
}

async function findItem(owner: string, id: string): Promise<MessengerOutboxItem | undefined> {
  const account = captureAccount(owner);
  const item = (await messengerStorage.list(owner)).find((other) => other.id === id);
  account.assertCurrent();
  return item;
}

/** What the server has asked to wait for can't be hurried. */
export async function retryMessenger(owner: string, id: string): Promise<void> {
  const item = await findItem(owner, id);
  if (!item || item.retryAt > serverTime()) return;
  await messengerStorage.put({ ...item, state: 'pending', error: '' });
  announce();
  void flushMessenger();
}

export async function discardMessenger(owner: string, id: string): Promise<void> {
  const item = await findItem(owner, id);
  if (!item) return;
  if (isSending(owner, id)) {
    throw new Error('Дождитесь завершения текущей попытки отправки.');
  }
  const begun = item.files.filter(({ state, uploadUrl }) => state !== 'local' || uploadUrl);
  // No flush may take the message up while its files are being given up.
  if (begun.length > 0) await messengerStorage.put({ ...item, state: 'failed' });
  for (const file of begun) {
    await messengerRPC('messenger_media_finalize', {
      p_attachment_id: file.id,
      p_cancel: true,
      p_expected_owner: owner,
    });
  }
  await messengerStorage.remove(owner, id);
  await removeLocalMedia(owner, item.files);
  announce();
}

/** Nothing can arrive in a chat that the rider has left or lost, and nothing of it stays here. */
export async function forgetChat(owner: string, context: MessengerContext): Promise<void> {
  const key = contextKey(context);
  // What an earlier version has kept must not come later.
  await finishImport();
  await clearContext(owner, context);
  announce({ type: 'lost', owner, context });
  for (const item of await messengerStorage.list(owner)) {
    // The one that is just being sent comes back with a refusal, and goes then.
    if (contextKey(item.context) === key) await discardMessenger(owner, item.id).catch(() => {});
  }
}

/** A file alone is refused for other reasons, too: only the chat itself says that it is lost. */
async function forgetIfLost({ owner, context }: MessengerOutboxItem): Promise<void> {
  try {
    await fetchContext(owner, context);
  } catch (error) {
    if (isAccessLost(error)) await forgetChat(owner, context).catch(() => {});
  }
}

/**
 * Also finds what the rider began to write before there was a conversation, and what an earlier
 * version kept under the other rider's id alone.
 */
export async function loadMessengerDraft(
  owner: string,
  context: MessengerContext,
  peer?: string,
): Promise<string> {
  const key = draftKey(context, peer);
  const draft = await getDraft(owner, key);
  if (draft || context.kind !== 'direct') return draft;
  const meta = (await readCache(
    owner,
    `messenger-context:${contextKey(context)}`,
  )) as MessengerContextMeta | null;
  const rider = peer ?? meta?.peer_id;
  for (const earlier of rider ? [draftKey(context, rider), rider] : []) {
    const words = await getDraft(owner, earlier);
    if (!words) continue;
    await saveDraft(owner, key, words);
    await saveDraft(owner, earlier, '');
    return words;
  }
  return '';
}

export function saveMessengerDraft(
  owner: string,
  context: MessengerContext,
  text: string,
  peer?: string,
): Promise<void> {
  return saveDraft(owner, draftKey(context, peer), text);
}
