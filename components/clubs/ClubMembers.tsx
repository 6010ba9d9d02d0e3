import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClubMembers() {
  return <UpcomingScreen title="Участники клуба" />;
}
