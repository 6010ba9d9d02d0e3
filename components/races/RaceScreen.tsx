import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RaceScreen() {
  return <UpcomingScreen title="Гонка" head="none" />;
}
