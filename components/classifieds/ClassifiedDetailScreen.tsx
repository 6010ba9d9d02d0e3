import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClassifiedDetailScreen() {
  return <UpcomingScreen title="Объявление" />;
}
