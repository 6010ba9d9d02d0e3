import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function GoScreen() {
  return <UpcomingScreen title="Заезд" head="tab" />;
}
