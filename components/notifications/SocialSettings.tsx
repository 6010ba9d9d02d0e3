import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function SocialSettings() {
  return <UpcomingScreen title="Настройки" head="none" />;
}
