/*
 * Shows the shared UpcomingScreen under the title of the chat rules.
 */
import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function RulesScreen() {
  return <UpcomingScreen title="Правила общения" />;
}
