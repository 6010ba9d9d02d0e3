import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function TripScreen() {
  return <UpcomingScreen title="Выезд с гидом" />;
}
