import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RiderScreen() {
  return <UpcomingScreen title="Райдер" head="none" />;
}
