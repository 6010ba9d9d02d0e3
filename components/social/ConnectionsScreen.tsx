import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ConnectionsScreen() {
  return <UpcomingScreen title="Друзья и блокировки" head="none" />;
}
