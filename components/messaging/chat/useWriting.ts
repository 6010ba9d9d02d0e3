/*
 * Holds what the composer needs and decides where its words go. While `edit` is set, text and
 * listing come from it and sending changes that message; otherwise they come from the stored draft
 * and the listing not yet asked about, and sending creates a new message. After either, the result
 * is shown through `conversation` and the state that led to it is cleared, provided the owner is
 * still live.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';

import type { Conversation } from '@/lib/messaging/conversation';
import { listingQuestion, type ListingReference } from '@/lib/messaging/listingQuestion';
import { editMessage } from '@/lib/messaging/messageCommands';
import type { MessagePayload, MessengerContext } from '@/lib/messaging/messagePayload';
import { sendMessenger } from '@/lib/messaging/messenger';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import type { MediaFile } from '@/lib/messaging/outbox';

import { useIsLive } from '../useIsLive';
import type { ChatMessage } from './chatMessages';
import { useTextDraft } from './useTextDraft';

interface WritingSettings {
  owner: string;
  context: MessengerContext;
  peer?: string;
  /** The other one of a conversation of two, once that is known. */
  rider?: string;
  /** The first message is a question about it. */
  listing: ListingReference | null;
  conversation: Conversation;
}

/**
 * Kept apart from the draft: typing during an edit leaves the draft as it was, and it reappears
 * when the edit ends.
 */
interface Edit {
  message: MessengerMessage;
  listing: ListingReference | null;
  text: string;
}

/** What the rider writes: a new message, an answer, or an own message in other words. */
export function useWriting({
  owner,
  context,
  peer,
  rider,
  listing,
  conversation,
}: WritingSettings) {
  const router = useRouter();
  const isLive = useIsLive(owner);
  const draft = useTextDraft(owner, context, peer, rider);
  const [reply, setReply] = useState<MessengerMessage | null>(null);
  const [edit, setEdit] = useState<Edit | null>(null);
  const [askedAbout, setAskedAbout] = useState<string | null>(null);
  // Once the route has no listing, the mark is dropped, so the same listing can be asked about
  // again later.
  if (!listing && askedAbout) setAskedAbout(null);
  // `askedAbout` covers the time between sending and the route losing its parameters. After a
  // question about listing A, A is no longer attached even if `listing` still holds it, while a
  // listing B would be.
  const asksAbout =
    context.kind === 'direct' && listing && listing.id !== askedAbout ? listing : null;

  // The text of an edit about a listing is the bare question, so the listing has to be wrapped
  // around it again or the message would lose its subject. If the command fails, the edit stays
  // open with its words and the rejection reaches the caller of `send`.
  const saveEdit = async ({ message, listing: subject }: Edit, text: string) => {
    const changed = await editMessage(
      owner,
      message,
      subject ? listingQuestion(subject, text) : text,
    );
    conversation.merge([changed]);
    if (isLive()) setEdit(null);
  };
  const sendNew = async (payload: MessagePayload, files: MediaFile[]) => {
    const text = asksAbout ? listingQuestion(asksAbout, payload.text) : payload.text;
    const item = await sendMessenger(owner, context, { ...payload, text }, files, peer);
    // The wait may have outlasted this owner's session on the screen, so nothing here is touched
    // after that.
    if (!isLive()) return;
    conversation.showWritten(item);
    if (asksAbout) {
      setAskedAbout(asksAbout.id);
      router.setParams({ listingId: undefined, listingTitle: undefined });
    }
    // `draft.text` is what stood there when sending began. If "Еду" was sent and the field reads
    // "Еду домой" by now, " домой" stays; writing an empty draft instead would lose it.
    draft.release(draft.text);
    setReply(null);
  };

  // On its own, so that it stays the same while the rider types.
  const beginEdit = ({ domain, text, listing: subject }: ChatMessage) => {
    if (!domain) return;
    // `text` comes without the listing's wrapping; when it is empty, the server's own text is
    // used.
    setEdit({ message: domain, listing: subject ?? null, text: text || domain.payload.text });
  };

  return {
    loaded: draft.loaded,
    problem: draft.problem,
    retryDraft: draft.retry,
    text: edit ? edit.text : draft.text,
    write(text: string) {
      if (edit) setEdit({ ...edit, text });
      else draft.write(text);
    },
    listing: edit ? edit.listing : asksAbout,
    /** Not yet asked about: another screen of the conversation must go on with it. */
    pendingListing: asksAbout,
    reply,
    setReply,
    editing: edit?.message ?? null,
    beginEdit,
    cancelEdit: () => setEdit(null),
    // An edit changes words alone, so the files and the rest of the payload play no part in it.
    send: (payload: MessagePayload, files: MediaFile[]) =>
      edit ? saveEdit(edit, payload.text) : sendNew(payload, files),
  };
}
