import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EditClub() {
  return <UpcomingScreen title="Изменить клуб" />;
}
