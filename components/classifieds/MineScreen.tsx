import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function MineScreen() {
  return <UpcomingScreen title="Мои объявления" />;
}
