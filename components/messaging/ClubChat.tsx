import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClubChat() {
  return <UpcomingScreen title="Чат клуба" />;
}
