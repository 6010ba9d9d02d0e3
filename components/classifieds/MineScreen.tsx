import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function MineScreen() {
  return <UpcomingScreen title="Мои объявления" />;
}
