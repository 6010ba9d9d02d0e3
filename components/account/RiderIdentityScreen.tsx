import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RiderIdentityScreen() {
  return <UpcomingScreen title="Имя на трассе" />;
}
