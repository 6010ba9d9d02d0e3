import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function LegacyGuideModeration() {
  return <UpcomingScreen title="Модерация гидов" />;
}
