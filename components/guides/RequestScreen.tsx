import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function RequestScreen() {
  return <UpcomingScreen title="Заявка гиду" />;
}
