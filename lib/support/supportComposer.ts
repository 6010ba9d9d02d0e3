/*
 * Holds the text and photo a rider is writing to support, saves them as a draft at each change,
 * and turns them into a queue item on sending. `start` reads the stored draft, and until that has
 * arrived `busy` blocks editing, picking and sending. `busy` is also the lock between these
 * actions: they return silently while another one runs. Once the item is queued the fields are
 * emptied and the conversation is told to show it; delivery happens elsewhere.
 */
import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { ownWords } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { characterCount, MESSAGE_LIMIT } from '@/lib/messaging/messagePayload';
import { getDraft, saveDraft } from '@/lib/messaging/messagesCache';
import { randomUuid } from '@/lib/platform/crypto';
import { pickImage } from '@/lib/platform/images';
import { serverTime } from '@/lib/time/serverTime';

import { keepSupportPhoto, releaseSupportPhoto, type SupportPhoto } from './supportPhotos';
import { enqueueSupport } from './supportQueue';
import type { SupportConversation } from './supportConversation';
import { useSupportState } from './supportState';

interface ComposerState {
  text: string;
  photo: SupportPhoto | null;
  /** "reading": the draft isn't there yet, and may never be. */
  busy: 'reading' | 'picking' | 'sending' | null;
  /** What went wrong here, in the rider's words; news from the team don't take it away. */
  problem: string;
}

const DRAFT = 'support';
const QUALITY = 0.85;

/** Older drafts are plain text. */
function parseDraft(body: string): Pick<ComposerState, 'text' | 'photo'> {
  // An old draft can happen to be valid JSON: "42" parses to a number, is no record, and so still
  // ends up as text in the last line.
  try {
    const draft: unknown = JSON.parse(body);
    if (isRecord(draft)) {
      const { text, file } = draft;
      return {
        text: typeof text === 'string' ? text : '',
        photo:
          isRecord(file) && typeof file.uri === 'string' ? (file as unknown as SupportPhoto) : null,
      };
    }
  } catch {
    // Not JSON: the text itself.
  }
  return { text: body, photo: null };
}

/**
 * Only a summary of this same account that says `canSend: false` forbids sending. With no summary
 * yet, or with one of another account, the rider may write.
 */
export function maySendToSupport(
  owner: string,
  { owner: known, summary } = useSupportState.getState(),
): boolean {
  return known !== owner || summary?.canSend !== false;
}

/** What the rider writes to support, on all pages of it. It survives until it is in the queue. */
export function createSupportComposer(owner: string) {
  const store = createStore<ComposerState>(() => ({
    text: '',
    photo: null,
    busy: 'reading',
    problem: '',
  }));
  const { getState, setState } = store;
  const isSameAccount = whileAccount(owner);
  let isShown = false;
  // Checked again after waits, since the screen may have closed or the account changed in the
  // meantime.
  const isAlive = () => isShown && isSameAccount();
  const fail = (problem: string) => {
    if (isAlive()) setState({ problem });
  };

  // Takes the state at the time of the call, so callers set it first. It doesn't reject: a failure
  // becomes `problem`, and the next save that works clears whatever problem is shown.
  async function save(): Promise<void> {
    const { text, photo } = getState();
    try {
      const draft = { text, ...(photo && { file: photo }) };
      await saveDraft(owner, DRAFT, JSON.stringify(draft));
      if (getState().problem) setState({ problem: '' });
    } catch {
      fail('Черновик не сохранён: недостаточно места');
    }
  }

  // On failure `busy` stays "reading", so that nothing typed can overwrite a draft that couldn't
  // be read; `retry` then reads again.
  function read(): void {
    getDraft(owner, DRAFT).then(
      (body) => {
        // `start` and `retry` can leave two reads running. The first to finish ends "reading", and
        // the second must not replace what was typed since.
        if (isAlive() && getState().busy === 'reading') {
          setState({ ...parseDraft(body), busy: null, problem: '' });
        }
      },
      () => fail('Не удалось прочитать черновик. Откройте чат снова.'),
    );
  }

  /** The draft forgets the old photo before its file goes, so that it never names a missing one. */
  async function attach(photo: SupportPhoto | null): Promise<void> {
    const old = getState().photo;
    setState({ photo });
    await save();
    await releaseSupportPhoto(old?.uri);
  }

  async function pick(): Promise<void> {
    const image = await pickImage('library', { crop: false, quality: QUALITY });
    if (!image || !isAlive()) return;
    const photo = await keepSupportPhoto(owner, image.uri, image.mime ?? 'image/jpeg');
    // A copy made for a chat that has closed is named by no draft, so it is deleted at once.
    if (isAlive()) await attach(photo);
    else await releaseSupportPhoto(photo.uri);
  }

  return {
    store,
    isBusy: () => getState().busy === 'sending',
    start() {
      isShown = true;
      read();
      return () => {
        isShown = false;
      };
    },

    /** Does again what the device has refused. */
    retry() {
      const { busy } = getState();
      if (busy === 'reading') read();
      else if (!busy) void save();
    },

    setText(text: string) {
      if (getState().busy) return;
      setState({ text });
      void save();
    },

    async pickPhoto() {
      if (getState().busy) return;
      setState({ busy: 'picking' });
      try {
        await pick();
      } catch (error) {
        fail(ownWords(error, 'Не удалось открыть фото'));
      }
      setState({ busy: null });
    },

    async removePhoto() {
      if (!getState().busy) await attach(null);
    },

    async send({ showQueued }: Pick<SupportConversation, 'showQueued'>) {
      const { text: typed, photo, busy } = getState();
      const text = typed.trim();
      const isEmpty = !text && !photo;
      if (busy || isEmpty || !isAlive() || !maySendToSupport(owner)) return;
      if (characterCount(text) > MESSAGE_LIMIT) return;
      // Also locks the text: `setText` does nothing until the end, so the clearing below can't
      // swallow words typed during the wait.
      setState({ busy: 'sending' });
      // The id is made once and goes out as `clientMessageId` at each attempt. The photo file now
      // belongs to the queue item and isn't released here.
      const item = {
        id: randomUuid(),
        owner,
        text,
        createdAt: new Date(serverTime()).toISOString(),
        ...(photo && { file: photo }),
        error: '',
        failed: false,
      };
      try {
        await enqueueSupport(item);
        // Only after the item is stored: when that fails, text and photo stay in place for another
        // try.
        setState({ text: '', photo: null, problem: '' });
        if (isAlive()) showQueued(item);
      } catch {
        fail('Не удалось сохранить сообщение на устройстве');
      }
      setState({ busy: null });
    },
  };
}
