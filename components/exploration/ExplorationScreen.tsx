import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ExplorationScreen() {
  return <UpcomingScreen title="Мои исследования" />;
}
