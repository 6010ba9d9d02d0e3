import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClubMembers() {
  return <UpcomingScreen title="Участники клуба" />;
}
