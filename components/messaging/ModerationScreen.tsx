import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ModerationScreen() {
  return <UpcomingScreen title="Модерация" />;
}
