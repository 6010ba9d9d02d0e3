import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function RulesScreen() {
  return <UpcomingScreen title="Правила общения" />;
}
