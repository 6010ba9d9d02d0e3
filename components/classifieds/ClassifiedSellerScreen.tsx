import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClassifiedSellerScreen() {
  return <UpcomingScreen title="Продавец" />;
}
