import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function SupportScreen() {
  return <UpcomingScreen title="Поддержка" />;
}
