import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function NotificationsScreen() {
  return <UpcomingScreen title="Уведомления" head="none" />;
}
