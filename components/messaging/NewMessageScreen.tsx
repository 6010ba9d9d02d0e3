import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function NewMessageScreen() {
  return <UpcomingScreen title="Новое сообщение" />;
}
