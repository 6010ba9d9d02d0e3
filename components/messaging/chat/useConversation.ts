import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { createConversation } from '@/lib/messaging/conversation';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import { useIsSeen } from '@/lib/platform/useIsSeen';

/** Loads the conversation for as long as the rider looks at it, and follows what is sent. */
export function useConversation(owner: string, context: MessengerContext, peer?: string) {
  const [conversation] = useState(() => createConversation(owner, context, peer));
  const state = useStore(conversation.store);
  const isSeen = useIsSeen();
  const peerId = state.meta?.peer_id;

  useEffect(() => conversation.start(), [conversation]);
  useEffect(() => {
    if (isSeen) return conversation.look();
  }, [conversation, isSeen]);
  // What was written before there was a conversation waits under the other rider's name.
  useEffect(() => {
    if (peerId) void conversation.readQueue();
  }, [conversation, peerId]);
  return { conversation, state };
}
