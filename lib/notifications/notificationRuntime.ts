import { startSocialUnread } from './countUnread';
import { startPushRegistration } from './keepRegistered';
import { startNotificationPreferences } from './notificationPreferences';
import { startRecommendationActivity } from './recommendationActivity';
import { setupNotificationHandlers } from './tapHandlers';

/** All that notifications do beside the screens. Taps are heard before there is an account, too. */
export function startNotifications(accountId: string | null): () => void {
  const stops = [setupNotificationHandlers()];
  if (accountId) {
    stops.push(
      startPushRegistration(accountId),
      startNotificationPreferences(accountId),
      startSocialUnread(accountId),
      startRecommendationActivity(accountId),
    );
  }
  return () => {
    for (const stop of stops) stop();
  };
}
