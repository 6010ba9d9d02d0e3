import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ProgramScreen() {
  return <UpcomingScreen title="Маршрут гида" />;
}
