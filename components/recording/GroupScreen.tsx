import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function GroupScreen() {
  return <UpcomingScreen title="Покатушка" />;
}
