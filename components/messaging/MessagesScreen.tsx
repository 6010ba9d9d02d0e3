import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function MessagesScreen() {
  return <UpcomingScreen title="Сообщения" />;
}
