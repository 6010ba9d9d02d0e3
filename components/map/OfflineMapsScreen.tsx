/*
 * Renders UpcomingScreen with a fixed title and nothing else.
 */
import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function OfflineMapsScreen() {
  return <UpcomingScreen title="Офлайн-карты" />;
}
