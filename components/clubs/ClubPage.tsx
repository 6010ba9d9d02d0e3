import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClubPage() {
  return <UpcomingScreen title="Клуб" />;
}
