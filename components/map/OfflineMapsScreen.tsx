import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function OfflineMapsScreen() {
  return <UpcomingScreen title="Офлайн-карты" />;
}
