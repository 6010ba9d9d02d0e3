import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function NewMessageScreen() {
  return <UpcomingScreen title="Новое сообщение" />;
}
