/*
 * Renders the shared UpcomingScreen with a fixed title and nothing else.
 */
import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function SessionScreen() {
  return <UpcomingScreen title="Заезд" />;
}
