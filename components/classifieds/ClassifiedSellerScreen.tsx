import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClassifiedSellerScreen() {
  return <UpcomingScreen title="Продавец" />;
}
