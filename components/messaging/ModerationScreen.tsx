/*
 * Shows the shared UpcomingScreen under the moderation title, with no state of its own.
 */
import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ModerationScreen() {
  return <UpcomingScreen title="Модерация" />;
}
