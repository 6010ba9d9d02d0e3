import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ProgramScreen() {
  return <UpcomingScreen title="Маршрут гида" />;
}
