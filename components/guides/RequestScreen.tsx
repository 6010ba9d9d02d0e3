import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RequestScreen() {
  return <UpcomingScreen title="Заявка гиду" />;
}
