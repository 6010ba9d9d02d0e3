import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function EventChatScreen() {
  return <UpcomingScreen title="Чат события" />;
}
