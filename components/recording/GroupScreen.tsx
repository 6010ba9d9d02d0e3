import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function GroupScreen() {
  return <UpcomingScreen title="Покатушка" />;
}
