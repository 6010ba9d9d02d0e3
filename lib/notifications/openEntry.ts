import type { Href } from 'expo-router';

import { expireEventCard } from '@/lib/events/eventCards';
import { isEventId } from '@/lib/events/eventUrl';
import { openUrl } from '@/lib/platform/links';
import { raceWeekend } from '@/lib/races/raceWeekend';

import { markSocialNotificationRead, type SocialNotification } from './inbox';
import { guideModerationUrl, notificationRoute } from './notificationKinds';
import { recommendationRoute } from './notificationPayloads';
import { recommendationActivity } from './recommendationActivity';

/** One tap on an entry, for as long as the rider waits for what it opens. */
export interface Opening {
  accountId: string;
  /** False once the rider has left the screen or the account. */
  isCurrent(): boolean;
  navigate(route: Href): void;
  /** Shows the entry as read, whatever the server knows. */
  showRead(): void;
  fail(text: string): void;
}

type Rule = (entry: SocialNotification, opening: Opening) => Promise<void>;

/** The server learns it with the next tap, if not with this one. */
function markRead({ id }: SocialNotification): Promise<boolean> {
  return markSocialNotificationRead(id).then(
    () => true,
    () => false,
  );
}

const recommendation: Rule = async (entry, opening) => {
  try {
    // It also marks the entry as read.
    const target = await recommendationActivity(opening.accountId, entry.id);
    if (!opening.isCurrent()) return;
    if (!target) return opening.fail('Рекомендация больше недоступна.');
    opening.showRead();
    opening.navigate(recommendationRoute(target));
  } catch {
    if (!opening.isCurrent()) return;
    opening.fail('Не удалось открыть рекомендацию. Проверьте подключение.');
  }
};

const weekend: Rule = async (entry, opening) => {
  if (!raceWeekend(entry.weekend_from, entry.weekend_to)) return;
  await markRead(entry);
  if (!opening.isCurrent()) return;
  opening.showRead();
  opening.navigate(notificationRoute(entry));
};

/** The company's page shows what is stored, so it is stored before the page opens. */
const company: Rule = async (entry, opening) => {
  if (!isEventId(entry.group_id)) return;
  try {
    const { groupCommand } = await import('@/lib/recording/groupCommand');
    const { useRecordingGroup } = await import('@/lib/recording/groups');
    const snapshot = await groupCommand('snapshot', { groupId: entry.group_id });
    if (!opening.isCurrent()) return;
    await markRead(entry);
    if (!opening.isCurrent()) return;
    useRecordingGroup.getState().setGroup(snapshot);
    opening.navigate('/recording/group');
  } catch {
    if (opening.isCurrent()) opening.fail('Группа недоступна или нет связи.');
  }
};

/** Another rider's guide profile waits for a moderator, whose page is in the browser. */
const moderation: Rule = async (entry, opening) => {
  const { guide_target_id: targetId, guide_target_type: targetType } = entry;
  if (!isEventId(targetId)) return;
  try {
    const { capabilities } = await import('@/lib/guides/api');
    const { admin } = await capabilities();
    if (!opening.isCurrent()) return;
    const target = { targetId, targetType, recipientId: entry.recipient_id };
    const url = guideModerationUrl(target, opening.accountId, admin);
    if (!url) return;
    await markRead(entry);
    if (!opening.isCurrent()) return;
    opening.showRead();
    await openUrl(url);
  } catch {
    if (!opening.isCurrent()) return;
    opening.fail('Не удалось открыть модерацию. Повторите позже.');
  }
};

/** A newer server may know more of them. */
const GUIDE_TARGETS: readonly unknown[] = ['profile', 'request', 'trip'];

function hasTarget(entry: SocialNotification): boolean {
  switch (entry.kind) {
    case 'app_support':
      return true;
    case 'guide':
      return GUIDE_TARGETS.includes(entry.guide_target_type) && isEventId(entry.guide_target_id);
    case 'group_invitation':
      return isEventId(entry.group_id);
    case 'friend_request':
    case 'friend_accepted':
      return isEventId(entry.peer_id);
    case 'race_cancelled':
      return isEventId(entry.race_id);
    case 'dm':
      return isEventId(entry.conversation_id);
    default:
      return isEventId(entry.kind.startsWith('club_') ? entry.club_id : entry.event_id);
  }
}

const screen: Rule = async (entry, opening) => {
  if (!hasTarget(entry)) return;
  if ((await markRead(entry)) && opening.isCurrent()) opening.showRead();
  if (entry.event_id) expireEventCard(entry.event_id);
  opening.navigate(notificationRoute(entry));
};

function ruleOf(entry: SocialNotification, accountId: string): Rule {
  switch (entry.kind) {
    case 'rider_recommendation':
      return recommendation;
    case 'weekend_races':
      return weekend;
    case 'group_sos':
    case 'group_resolved':
      return company;
    case 'guide': {
      const isProfile = entry.guide_target_type === 'profile';
      return isProfile && entry.guide_target_id !== accountId ? moderation : screen;
    }
    default:
      return screen;
  }
}

/** Opens what the entry is about; nothing happens when it names nothing that could be opened. */
export async function openEntry(entry: SocialNotification, opening: Opening): Promise<void> {
  if (entry.recipient_id !== opening.accountId || !opening.isCurrent()) return;
  await ruleOf(entry, opening.accountId)(entry, opening);
}
