import { whileAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { isRecord } from '@/lib/backend/record';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';

import { notifySocialNotificationsChanged } from './inbox';
import { recommendationTarget, type RecommendationTarget } from './notificationPayloads';
import { isTimezone, optionArguments, type OptionsOf } from './weekendPreferences';

/** Ideas for a ride, which the server has for those who haven't been around for a while. */
export interface RecommendationPreferences {
  enabled: boolean;
  timezone: string | null;
}

const REPORT_PAUSE_MS = 300_000;

const optionsFor = (owner: string) => ({ owner, refusal: 'Аккаунт изменился' });

function parseRecommendationPreferences(answer: unknown): RecommendationPreferences {
  const isValid =
    isRecord(answer) && typeof answer.enabled === 'boolean' && isTimezone(answer.timezone);
  if (!isValid) throw new Error('Не удалось прочитать настройки рекомендаций');
  return answer as unknown as RecommendationPreferences;
}

/** Saves the given options and answers all. */
export function recommendationPreferences(
  accountId: string,
  options: OptionsOf<RecommendationPreferences> = {},
): Promise<RecommendationPreferences> {
  return callBackend(
    'rider_recommendation_preferences',
    { p_expected_owner: accountId, ...optionArguments(options) },
    parseRecommendationPreferences,
    optionsFor(accountId),
  );
}

/**
 * Tells that the rider is around. With a notification: that the rider opens its idea, which marks it
 * as read. Answers where that leads; null when there is nothing any more.
 */
export async function recommendationActivity(
  accountId: string,
  notificationId?: string,
): Promise<RecommendationTarget | null> {
  const target = await callBackend(
    'rider_recommendation_activity',
    { p_expected_owner: accountId, ...(notificationId && { p_notification: notificationId }) },
    recommendationTarget,
    optionsFor(accountId),
  );
  if (notificationId && target) notifySocialNotificationsChanged();
  return target;
}

/** Tells it at each return to the app, but not more often than every five minutes. */
export function startRecommendationActivity(accountId: string): () => void {
  const isAccount = whileAccount(accountId);
  let isStopped = false;
  let isReporting = false;
  let reportedAt = 0;
  const report = async () => {
    const isDue = !isRecent(reportedAt, REPORT_PAUSE_MS);
    const mayReport = !isStopped && !isReporting && isDue && isAccount();
    if (!mayReport || getAppActivity() !== 'active') return;
    isReporting = true;
    try {
      await recommendationActivity(accountId);
      reportedAt = wallTime();
    } catch {
      // The next return to the app tries again.
    }
    isReporting = false;
  };
  void report();
  const unsubscribe = subscribeAppActivity(() => void report());
  return () => {
    isStopped = true;
    unsubscribe();
  };
}
