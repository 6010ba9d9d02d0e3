import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function CreateEventScreen() {
  return <UpcomingScreen title="Новое событие" />;
}
