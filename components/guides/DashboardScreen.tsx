import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function DashboardScreen() {
  return <UpcomingScreen title="Кабинет гида" />;
}
