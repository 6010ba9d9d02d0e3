import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ActivityPrivacyScreen() {
  return <UpcomingScreen title="Видимость активности" />;
}
