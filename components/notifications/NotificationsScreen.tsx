import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function NotificationsScreen() {
  return <UpcomingScreen title="Уведомления" head="none" />;
}
