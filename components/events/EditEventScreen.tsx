import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EditEventScreen() {
  return <UpcomingScreen title="Изменить событие" />;
}
