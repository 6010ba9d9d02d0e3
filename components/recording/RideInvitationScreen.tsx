import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RideInvitationScreen() {
  return <UpcomingScreen title="Приглашение на заезд" />;
}
