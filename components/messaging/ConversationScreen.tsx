import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ConversationScreen() {
  return <UpcomingScreen title="Диалог" />;
}
