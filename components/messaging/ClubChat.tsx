import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClubChat() {
  return <UpcomingScreen title="Чат клуба" />;
}
