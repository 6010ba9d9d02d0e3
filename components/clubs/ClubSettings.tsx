import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClubSettings() {
  return <UpcomingScreen title="Настройки клуба" />;
}
