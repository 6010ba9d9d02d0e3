/*
 * Route page for one event's chat: once AccountGate yields an account, it mounts a ChatScreen
 * keyed by account and event id.
 */
import { useLocalSearchParams } from 'expo-router';

import { AccountGate } from '@/components/ui/AccountGate';

import { ChatScreen } from './chat/ChatScreen';

export function EventChatScreen() {
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  return (
    <AccountGate title="Чат мероприятия">
      {(owner) => (
        <ChatScreen key={`${owner}:${id}`} owner={owner} context={{ kind: 'event', id }} />
      )}
    </AccountGate>
  );
}
