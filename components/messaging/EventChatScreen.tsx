import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EventChatScreen() {
  return <UpcomingScreen title="Чат события" />;
}
