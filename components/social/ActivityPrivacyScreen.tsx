import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ActivityPrivacyScreen() {
  return <UpcomingScreen title="Видимость активности" />;
}
