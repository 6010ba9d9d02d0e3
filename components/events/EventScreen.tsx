import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EventScreen() {
  return <UpcomingScreen title="Событие" />;
}
