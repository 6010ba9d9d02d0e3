import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ProgramEditor() {
  return <UpcomingScreen title="Маршрут" />;
}
