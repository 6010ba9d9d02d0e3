import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClubRequests() {
  return <UpcomingScreen title="Заявки в клуб" />;
}
