import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ProfileScreen() {
  return <UpcomingScreen title="Профиль" head="none" />;
}
