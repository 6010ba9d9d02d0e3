import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function HealthDetailsScreen() {
  return <UpcomingScreen title="Тренировка" />;
}
