import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function HealthDetailsScreen() {
  return <UpcomingScreen title="Тренировка" />;
}
