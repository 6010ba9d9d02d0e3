import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function PlaceScreen() {
  return <UpcomingScreen title="Место" />;
}
