import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClubPage() {
  return <UpcomingScreen title="Клуб" />;
}
