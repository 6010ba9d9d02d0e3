import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function RideInvitationScreen() {
  return <UpcomingScreen title="Приглашение на заезд" />;
}
