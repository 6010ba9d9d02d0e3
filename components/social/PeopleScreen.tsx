import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function PeopleScreen() {
  return <UpcomingScreen title="Райдеры" head="tab" />;
}
