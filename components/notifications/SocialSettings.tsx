import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function SocialSettings() {
  return <UpcomingScreen title="Настройки" head="none" />;
}
