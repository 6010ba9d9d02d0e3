import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function HealthScreen() {
  return <UpcomingScreen title="Импорт тренировок" />;
}
