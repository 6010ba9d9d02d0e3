import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function PlacesScreen() {
  return <UpcomingScreen title="Места" />;
}
