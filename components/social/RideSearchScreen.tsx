import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RideSearchScreen() {
  return <UpcomingScreen title="Поиск компании" />;
}
