import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ActiveRideScreen() {
  return <UpcomingScreen title="Запись заезда" />;
}
