import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ExplorationScreen() {
  return <UpcomingScreen title="Мои исследования" />;
}
