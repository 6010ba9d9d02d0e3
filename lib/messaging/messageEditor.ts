import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { showAlert } from '@/lib/platform/alerts';
import { wallTime } from '@/lib/platform/clock';
import type { MediaSource } from '@/lib/platform/media';

import type { Conversation } from './conversation';
import { listingQuestion, readListingQuestion, type ListingReference } from './listingQuestion';
import { removeLocalMedia } from './localMedia';
import { editMessage } from './messageCommands';
import {
  contextKey,
  type LocationPayload,
  type MessagePayload,
  type MessengerContext,
} from './messagePayload';
import { readCache, saveCache } from './messagesCache';
import { loadMessengerDraft, saveMessengerDraft, sendMessenger } from './messenger';
import { subscribeMessenger } from './messengerEvents';
import type { MessengerMessage } from './messengerMessage';
import { composeKey, draftKey, type MediaFile, type MessengerOutboxItem } from './outbox';

/** What a message will carry beside its text: files or a point, never both. */
interface Attachments {
  files: MediaFile[];
  point: LocationPayload | null;
}

interface MessageEditorState {
  /** Null until the device has answered, as `attached`. */
  text: string | null;
  attached: Attachments | null;
  /** The message that is answered. */
  reply: MessengerMessage | null;
  /** An own message that gets other words; the draft waits meanwhile. */
  edit: { message: MessengerMessage; listing: ListingReference | null; text: string } | null;
  busy: 'picking' | 'correcting' | null;
  /** When the camera was opened behind which Android has ended the app, in epoch ms. */
  takenSince?: number;
  /** What is wrong with the draft; empty when nothing is. */
  problem: string;
}

const NOTHING: Attachments = { files: [], point: null };

function payloadOf(
  text: string,
  { files, point }: Attachments,
  reply: MessengerMessage | null,
): MessagePayload {
  const kind = point ? 'location' : files[0]?.kind === 'audio' ? 'voice' : 'media';
  return {
    v: 2,
    kind: point || files.length > 0 ? kind : 'text',
    text,
    ...(point && { location: point }),
    ...(files.length > 0 && { attachmentIds: files.map(({ id }) => id) }),
    ...(reply && { replyToId: reply.id }),
  };
}

/** What the rider writes in one conversation. `peer` is a rider without a conversation yet. */
export function createMessageEditor(owner: string, context: MessengerContext, peer?: string) {
  const store = createStore<MessageEditorState>(() => ({
    text: null,
    attached: null,
    reply: null,
    edit: null,
    busy: null,
    problem: '',
  }));
  const { getState, setState } = store;
  const attachmentsKey = composeKey(draftKey(context, peer));
  const isSameAccount = whileAccount(owner);
  /** From then on the device has nothing newer than what stands here. */
  let isWritten = false;

  function read(): void {
    loadMessengerDraft(owner, context, peer).then(
      (draft) => {
        if (!isWritten) setState(({ text }) => ({ text: text || draft, problem: '' }));
      },
      () => setState({ problem: 'Не удалось прочитать черновик.' }),
    );
  }

  const readStored = async () =>
    ((await readCache(owner, attachmentsKey)) ?? {}) as Partial<Attachments> & {
      takenSince?: number;
    };

  async function readAttachments(): Promise<void> {
    try {
      const { files = [], point = null, takenSince } = await readStored();
      if (!getState().attached) setState({ attached: { files, point }, takenSince });
    } catch {
      if (isSameAccount()) showAlert('Не удалось прочитать вложения черновика');
    }
  }

  /** Before the camera opens, and without a time once the app has its answer. */
  async function expectPhoto(takenSince?: number): Promise<void> {
    try {
      await saveCache(owner, attachmentsKey, { ...(await readStored()), takenSince });
    } catch {
      // It matters only when Android ends the app.
    }
  }

  function writeDraft(text: string): void {
    isWritten = true;
    setState({ text });
    saveMessengerDraft(owner, context, text, peer).then(
      () => {
        if (getState().problem) setState({ problem: '' });
      },
      () => setState({ problem: 'Черновик не сохранён. Не закрывайте чат до отправки.' }),
    );
  }

  async function keep(attached: Attachments): Promise<boolean> {
    setState({ attached });
    try {
      await saveCache(owner, attachmentsKey, attached);
      return true;
    } catch {
      if (isSameAccount()) {
        showAlert('Не удалось сохранить вложения. Не закрывайте чат до отправки.');
      }
      return false;
    }
  }

  /** Files that go are deleted only when no draft names them any more. */
  async function attach(next: Partial<Attachments>): Promise<void> {
    const previous = getState().attached?.files ?? [];
    if (await keep({ ...NOTHING, ...next })) await removeLocalMedia(owner, previous);
  }

  /** One piece of work at a time, on whichever page it was asked for. */
  async function run<Result>(
    busy: 'picking' | 'correcting',
    work: () => Promise<Result>,
  ): Promise<Result | undefined> {
    if (getState().busy) return undefined;
    setState({ busy });
    return work().finally(() => setState({ busy: null }));
  }

  /** The field is free for the next message at once. It gets back what the device can't queue. */
  async function sendNew(
    conversation: Conversation,
    listing: ListingReference | null,
  ): Promise<MessengerOutboxItem | undefined> {
    const { text: typed, attached, reply } = getState();
    const text = typed ?? '';
    const payload = payloadOf(text.trim(), attached ?? NOTHING, reply);
    if (payload.kind === 'text' && !payload.text) return undefined;
    if (listing) payload.text = listingQuestion(listing, payload.text);
    isWritten = true;
    setState({ text: '', attached: NOTHING, reply: null });
    try {
      const item = await sendMessenger(owner, context, payload, attached?.files, peer);
      setState({ problem: '' });
      if (isSameAccount()) conversation.showWritten(item);
      return item;
    } catch (error) {
      const now = getState();
      setState({
        attached: now.attached === NOTHING ? attached : now.attached,
        reply: now.reply ?? reply,
      });
      writeDraft(text + now.text);
      throw error;
    }
  }

  return {
    store,
    // The system's own window may never answer: what is picked is for the page that has asked.
    isBusy: () => getState().busy === 'correcting',
    start() {
      read();
      void readAttachments();
      return subscribeMessenger((event) => {
        if (typeof event !== 'object' || event.type !== 'lost' || event.owner !== owner) return;
        if (contextKey(event.context) !== contextKey(context)) return;
        isWritten = true;
        setState({ text: '', attached: NOTHING, reply: null, edit: null });
      });
    },

    /** Words that were begun before there was a conversation are found once its rider is known. */
    read,
    /** Does again what the device has refused. */
    retry: () => (isWritten ? writeDraft(getState().text ?? '') : read()),

    write(text: string): void {
      const { edit } = getState();
      if (edit) setState({ edit: { ...edit, text } });
      else writeDraft(text);
    },
    answer: (reply: MessengerMessage | null) => setState({ reply }),
    beginEdit(message: MessengerMessage): void {
      const { text } = message.payload;
      const question = context.kind === 'direct' ? readListingQuestion(text) : null;
      setState({ edit: { message, ...(question ?? { listing: null, text }) } });
    },
    cancelEdit: () => setState({ edit: null }),

    attach,
    /** `pick` answers no files when the rider leaves without any. */
    pickFiles: (source: MediaSource, pick: () => Promise<MediaFile[]>) =>
      run('picking', async () => {
        if (source === 'camera') await expectPhoto(wallTime());
        const files = await pick();
        await (files.length > 0 ? attach({ files }) : expectPhoto());
        setState({ takenSince: undefined });
      }),

    /** Answers a new message as it waits now; it may ask about a listing. */
    async send(conversation: Conversation, listing: ListingReference | null) {
      const { edit } = getState();
      if (!edit) return sendNew(conversation, listing);
      return run('correcting', async () => {
        const text = edit.text.trim();
        const words = edit.listing ? listingQuestion(edit.listing, text) : text;
        conversation.merge([await editMessage(owner, edit.message, words)]);
        // Perhaps the rider has begun to change another message.
        if (getState().edit === edit) setState({ edit: null });
        return undefined;
      });
    },
  };
}

export type MessageEditor = ReturnType<typeof createMessageEditor>;
