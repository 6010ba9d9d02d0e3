import { router } from 'expo-router';

import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { useSocialAuthIdentity } from '@/lib/account/identity';

interface EventChatProps {
  eventId: string;
  userId: string;
  readOnly: boolean;
  members: readonly unknown[];
}

/** The way into the chat of an event's company. */
export function EventChat({ eventId, userId, readOnly, members }: EventChatProps) {
  if (useSocialAuthIdentity() !== userId) return null;
  return (
    <ListPanel>
      <ListRow
        icon="messages"
        title="Чат выезда"
        detail={readOnly ? 'Переписка завершённого выезда' : `${members.length} участников`}
        accessibilityLabel="Открыть чат мероприятия"
        onPress={() => router.push(`/messages/event/${eventId}`)}
      />
    </ListPanel>
  );
}
