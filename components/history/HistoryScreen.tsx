import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function HistoryScreen() {
  return <UpcomingScreen title="История заездов" />;
}
