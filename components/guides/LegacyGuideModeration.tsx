import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function LegacyGuideModeration() {
  return <UpcomingScreen title="Модерация гидов" />;
}
