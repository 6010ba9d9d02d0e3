import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EventsScreen() {
  return <UpcomingScreen title="События" head="none" />;
}
