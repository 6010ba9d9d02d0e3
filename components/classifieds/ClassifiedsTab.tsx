import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ClassifiedsTab() {
  return <UpcomingScreen title="Объявления" head="tab" />;
}
