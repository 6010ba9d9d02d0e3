import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClubRequests() {
  return <UpcomingScreen title="Заявки в клуб" />;
}
