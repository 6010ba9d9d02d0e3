import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function Catalog() {
  return <UpcomingScreen title="Гиды" />;
}
