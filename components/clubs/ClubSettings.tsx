import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClubSettings() {
  return <UpcomingScreen title="Настройки клуба" />;
}
