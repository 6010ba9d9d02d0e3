import { useRouter } from 'expo-router';

import { InboxLine } from '@/components/messaging/InboxLine';
import { showSupportRow } from '@/lib/support/supportMessages';
import { useSupportState } from '@/lib/support/supportState';

import { SupportAvatar } from './SupportAvatar';

interface SupportInboxRowProps {
  owner: string;
  /** What the inbox is searched and filtered by. */
  query: string;
  filter: string;
}

/** The way to the team, at the head of all chats. */
export function SupportInboxRow({ owner, query, filter }: SupportInboxRowProps) {
  const router = useRouter();
  const summary = useSupportState((state) => (state.owner === owner ? state.summary : null));
  const unread = summary?.unreadCount ?? 0;
  if (!showSupportRow(query, filter, unread)) return null;
  return (
    <InboxLine
      avatar={<SupportAvatar />}
      title="Поддержка VELQ"
      text={summary?.preview || 'Проблемы, замечания и пожелания'}
      unread={unread}
      onPress={() => router.push('/messages/support')}
    />
  );
}
