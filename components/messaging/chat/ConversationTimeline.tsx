/*
 * Joins the state of one conversation to the shared chat list. Timeline entries pass through a
 * caching reader that turns them into drawable messages, and the list asks back for each one's
 * menu, error, reactions and extra content. Reactions and loading of earlier messages go straight
 * to `conversation`, while replying, editing, reporting, jumping and opening a place are left to
 * the parent.
 */
import { useState } from 'react';

import type { Conversation, ConversationState } from '@/lib/messaging/conversation';
import { toggleReaction } from '@/lib/messaging/messageCommands';
import {
  REACTIONS,
  type LocationPayload,
  type MessengerContext,
} from '@/lib/messaging/messagePayload';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';

import { ChatEmptyState } from '../kit/ChatEmptyState';
import { ChatTimeline } from '../kit/ChatTimeline';
import { createChatMessages, type ChatMessage } from './chatMessages';
import { messageActions } from './messageActions';
import { hasOwnControls, MessageContent } from './MessageContent';

interface ConversationTimelineProps {
  owner: string;
  kind: MessengerContext['kind'];
  conversation: Conversation;
  state: ConversationState;
  canSend: boolean;
  onReply: (message: MessengerMessage) => void;
  onEdit: (message: MessengerMessage) => void;
  onReport: (message: MessengerMessage) => void;
  onJump: (id: string) => void;
  onOpenPoint: (point: LocationPayload) => void;
}

/**
 * The messages of a conversation, and what can be done with each. It stands on its own so that
 * nothing of it is drawn anew with the rest of the screen.
 */
export function ConversationTimeline({
  owner,
  kind,
  conversation,
  state,
  canSend,
  onReply,
  onEdit,
  onReport,
  onJump,
  onOpenPoint,
}: ConversationTimelineProps) {
  const { meta, timeline, loading, error, nextCursor, loadingMore, view } = state;
  // The reader keeps a cache of the messages it has made, so it has to outlive a render; a new one
  // each time would give the list new objects throughout. `owner` and `kind` are taken from the
  // first render, so a change of either needs a fresh mount.
  const [readMessages] = useState(() => createChatMessages(owner, kind));
  // Before `meta` has loaded the mark is 0. With a mark of 7 in a direct chat, an own message with
  // `seq` 7 counts as received and one with 8 does not.
  const messages = readMessages(timeline, meta?.peer_read_seq ?? 0);
  const actions = { owner, canSend, conversation, onReply, onEdit, onReport };

  const react = async ({ domain }: ChatMessage, emoji: string) => {
    // A message still in the queue has no `domain`, so there is nothing on the server to react to.
    if (!domain) return;
    try {
      conversation.merge([await toggleReaction(owner, domain, emoji)]);
    } catch {
      conversation.showError('Не удалось сохранить реакцию.');
    }
  };
  const answer = ({ domain }: ChatMessage) => {
    if (domain && !domain.deleted_at) onReply(domain);
  };

  return (
    <ChatTimeline
      messages={messages}
      ownId={owner}
      showsAuthors={kind !== 'direct'}
      view={view}
      empty={<ChatEmptyState loading={loading} error={!!error} />}
      earlier={{
        available: nextCursor !== null,
        loading: loadingMore,
        onLoad: () => void conversation.loadMore(),
      }}
      actions={(message) => messageActions(message, actions)}
      errorOf={({ queued }) => queued?.error ?? ''}
      reactions={({ domain }) => (canSend && domain && !domain.deleted_at ? REACTIONS : [])}
      onReaction={canSend ? react : undefined}
      onReply={canSend ? answer : undefined}
      onQuotePress={onJump}
      isInert={hasOwnControls}
      onDistance={conversation.setDistance}
      renderContent={(message, openMenu) =>
        message.listing || hasOwnControls(message) ? (
          <MessageContent message={message} onOpenMenu={openMenu} onOpenPoint={onOpenPoint} />
        ) : null
      }
    />
  );
}
