import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function AddMotorcycleScreen() {
  return <UpcomingScreen title="Добавить мотоцикл" head="none" />;
}
