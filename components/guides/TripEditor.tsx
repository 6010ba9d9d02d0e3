import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function TripEditor() {
  return <UpcomingScreen title="Выезд" />;
}
