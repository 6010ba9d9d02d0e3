import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function MessagesScreen() {
  return <UpcomingScreen title="Сообщения" />;
}
