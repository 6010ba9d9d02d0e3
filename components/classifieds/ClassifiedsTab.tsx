import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ClassifiedsTab() {
  return <UpcomingScreen title="Объявления" head="tab" />;
}
