import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function EventScreen() {
  return <UpcomingScreen title="Событие" />;
}
