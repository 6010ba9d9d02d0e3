import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClassifiedDetailScreen() {
  return <UpcomingScreen title="Объявление" />;
}
