import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function InviteClub() {
  return <UpcomingScreen title="Пригласить в клуб" />;
}
