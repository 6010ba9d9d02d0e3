import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function InviteClub() {
  return <UpcomingScreen title="Пригласить в клуб" />;
}
