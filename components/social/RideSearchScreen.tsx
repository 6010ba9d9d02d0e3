import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function RideSearchScreen() {
  return <UpcomingScreen title="Поиск компании" />;
}
