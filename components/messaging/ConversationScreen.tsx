import { useLocalSearchParams } from 'expo-router';

import { AccountGate } from '@/components/ui/AccountGate';
import { listingReference } from '@/lib/messaging/listingQuestion';

import { ChatScreen } from './chat/ChatScreen';

/** The conversation with another rider, perhaps with a question about a listing. */
export function ConversationScreen() {
  const {
    id = '',
    listingId,
    listingTitle,
  } = useLocalSearchParams<{
    id: string;
    listingId?: string;
    listingTitle?: string;
  }>();
  return (
    <AccountGate title="Диалог">
      {(owner) => (
        <ChatScreen
          key={`${owner}:${id}`}
          owner={owner}
          context={{ kind: 'direct', id }}
          listing={listingReference(listingId, listingTitle)}
        />
      )}
    </AccountGate>
  );
}
