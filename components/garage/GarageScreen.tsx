import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function GarageScreen() {
  return <UpcomingScreen title="Гараж" head="none" />;
}
