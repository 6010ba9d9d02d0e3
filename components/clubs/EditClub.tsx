import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function EditClub() {
  return <UpcomingScreen title="Изменить клуб" />;
}
