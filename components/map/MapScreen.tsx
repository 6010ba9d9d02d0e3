/*
 * Renders UpcomingScreen with a fixed title and the "tab" head.
 */
import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function MapScreen() {
  return <UpcomingScreen title="Карта" head="tab" />;
}
