import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ConversationScreen() {
  return <UpcomingScreen title="Диалог" />;
}
