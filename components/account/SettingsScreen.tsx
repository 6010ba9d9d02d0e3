import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function SettingsScreen() {
  return <UpcomingScreen title="Настройки" />;
}
