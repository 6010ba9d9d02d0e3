import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ChooseRecording() {
  return <UpcomingScreen title="Выбор заезда" />;
}
