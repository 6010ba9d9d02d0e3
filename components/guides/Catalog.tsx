import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function Catalog() {
  return <UpcomingScreen title="Гиды" />;
}
