import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { createConversation } from '@/lib/messaging/conversation';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import { useIsCovered } from '@/lib/platform/openWindows';
import { useIsSeen } from '@/lib/platform/useIsSeen';

/** Loads the conversation for as long as the rider looks at it, and follows what is sent. */
export function useConversation(owner: string, context: MessengerContext, peer?: string) {
  const [conversation] = useState(() => createConversation(owner, context, peer));
  const state = useStore(conversation.store);
  const isSeen = useIsSeen();
  const isCovered = useIsCovered();
  const peerId = state.meta?.peer_id;

  useEffect(() => conversation.start(), [conversation]);
  useEffect(() => {
    if (isSeen) return conversation.look();
  }, [conversation, isSeen]);
  // What came beneath a photo is read once that has closed.
  useEffect(() => conversation.markNewestRead(), [conversation, isCovered]);
  // What was written before there was a conversation waits under the other rider's name.
  useEffect(() => {
    if (peerId) void conversation.readQueue();
  }, [conversation, peerId]);
  return { conversation, state };
}
