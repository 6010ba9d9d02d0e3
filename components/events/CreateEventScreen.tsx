import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function CreateEventScreen() {
  return <UpcomingScreen title="Новое событие" />;
}
