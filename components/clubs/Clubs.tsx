import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function Clubs() {
  return <UpcomingScreen title="Клубы" />;
}
