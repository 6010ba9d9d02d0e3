import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ProgramEditor() {
  return <UpcomingScreen title="Маршрут" />;
}
