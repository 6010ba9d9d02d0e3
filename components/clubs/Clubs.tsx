import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function Clubs() {
  return <UpcomingScreen title="Клубы" />;
}
