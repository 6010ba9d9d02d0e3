import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function HealthScreen() {
  return <UpcomingScreen title="Импорт тренировок" />;
}
