/*
 * Opens ChatScreen for a rider taken from the route, optionally with a listing to ask about. The
 * context has an empty id because no conversation exists yet, so `peer` says whom the words are
 * for.
 */
import { useLocalSearchParams } from 'expo-router';

import { AccountGate } from '@/components/ui/AccountGate';
import { listingReference } from '@/lib/messaging/listingQuestion';

import { ChatScreen } from './chat/ChatScreen';

/** The first words to another rider. A conversation that is there already opens instead. */
export function NewMessageScreen() {
  const {
    peer = '',
    listingId,
    listingTitle,
  } = useLocalSearchParams<{
    peer: string;
    listingId?: string;
    listingTitle?: string;
  }>();
  // The key carries the peer, as ChatScreen keeps its first context and would not follow a new
  // rider.
  return (
    <AccountGate title="Новое сообщение">
      {(owner) => (
        <ChatScreen
          key={`${owner}:${peer}`}
          owner={owner}
          context={{ kind: 'direct', id: '' }}
          peer={peer}
          listing={listingReference(listingId, listingTitle)}
        />
      )}
    </AccountGate>
  );
}
