import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ConnectionsScreen() {
  return <UpcomingScreen title="Друзья и блокировки" head="none" />;
}
