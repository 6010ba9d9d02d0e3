import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function CreateClub() {
  return <UpcomingScreen title="Новый клуб" />;
}
