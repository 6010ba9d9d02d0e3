import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function CreateClub() {
  return <UpcomingScreen title="Новый клуб" />;
}
