import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function DashboardScreen() {
  return <UpcomingScreen title="Кабинет гида" />;
}
