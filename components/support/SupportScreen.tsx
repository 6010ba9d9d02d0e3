import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function SupportScreen() {
  return <UpcomingScreen title="Поддержка" />;
}
