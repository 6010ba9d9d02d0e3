import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function EditEventScreen() {
  return <UpcomingScreen title="Изменить событие" />;
}
