import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function TripScreen() {
  return <UpcomingScreen title="Выезд с гидом" />;
}
