import { useLocalSearchParams } from 'expo-router';

import { AccountGate } from '@/components/ui/AccountGate';

import { ChatScreen } from './chat/ChatScreen';

export function ClubChat() {
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  return (
    <AccountGate title="Чат клуба">
      {(owner) => (
        <ChatScreen key={`${owner}:${id}`} owner={owner} context={{ kind: 'team', id }} />
      )}
    </AccountGate>
  );
}
