import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function TripEditor() {
  return <UpcomingScreen title="Выезд" />;
}
