import type { Href } from 'expo-router';

import type { AccountIdentity } from '@/lib/account/identity';
import { isUuid } from '@/lib/backend/uuid';
import { EVENT_LINK_ORIGIN } from '@/lib/config/settings';
import { raceWeekend, weekendRoute } from '@/lib/races/raceWeekend';

import type { SocialNotification } from './inbox';

/** What the inbox calls each kind. Kinds of a newer server are just notifications. */
const LABELS: Readonly<Record<string, string>> = {
  app_support: 'Поддержка VELQ',
  rider_recommendation: 'Идея для покатушки',
  weekend_races: 'Гонки на выходных',
  guide: 'Поездка с гидом',
  club_invite: 'Приглашение в клуб',
  club_request: 'Заявка в клуб',
  club_decision: 'Вступление в клуб',
  club_chat: 'Чат клуба',
  dm: 'Личное сообщение',
  event_chat: 'Чат выезда',
  friend_request: 'Заявка в друзья',
  friend_accepted: 'Новый друг',
  discovery: 'Новый выезд',
  invitation: 'Приглашение',
  changed: 'Изменения выезда',
  restored: 'Изменения выезда',
  cancelled: 'Отмена выезда',
  race_cancelled: 'Отмена гонки',
  group_invitation: 'Приглашение кататься',
  group_sos: 'Нужна помощь',
  group_resolved: 'Помощь больше не нужна',
};

export function notificationLabel(kind: string): string {
  return Object.hasOwn(LABELS, kind) ? LABELS[kind]! : 'Уведомление';
}

function guideRoute(entry: SocialNotification): Href {
  const { guide_target_type: type, guide_target_id: id } = entry;
  if (type === 'profile' && id === entry.recipient_id) return '/guides/manage/profile';
  if (type === 'request' || type === 'trip') return `/guides/${type}/${id}`;
  return `/guides/${id}`;
}

/** Where an entry of the inbox leads. Whoever asks has checked its ids and whom it is for. */
export function notificationRoute(entry: SocialNotification): Href {
  switch (entry.kind) {
    case 'app_support':
      return '/messages/support';
    case 'weekend_races': {
      const weekend = raceWeekend(entry.weekend_from, entry.weekend_to);
      const scope = entry.weekend_scope === 'local' ? 'local' : 'national';
      return weekend ? weekendRoute(weekend, scope) : '/(tabs)/events';
    }
    case 'guide':
      return guideRoute(entry);
    case 'group_invitation':
      return `/recording/invitation/${entry.group_id}`;
    case 'club_chat':
      return `/messages/team/${entry.club_id}`;
    case 'friend_request':
      return '/settings/connections?section=requests';
    case 'friend_accepted':
      return '/settings/connections';
    case 'race_cancelled':
      return `/race/${entry.race_id}?refresh=${encodeURIComponent(entry.id)}`;
    case 'dm':
      return `/messages/${entry.conversation_id}`;
    case 'event_chat':
      return `/messages/event/${entry.event_id}`;
    default:
      return entry.kind.startsWith('club_') ? `/club/${entry.club_id}` : `/event/${entry.event_id}`;
  }
}

export interface GuideTarget {
  targetId: unknown;
  targetType: unknown;
  recipientId: unknown;
}

/** The page where an administrator looks at another rider's guide profile; null for everyone else. */
export function guideModerationUrl(
  { targetId, targetType, recipientId }: GuideTarget,
  identity: AccountIdentity,
  admin: boolean,
): string | null {
  const isForAdmin = admin && isUuid(identity) && recipientId === identity;
  if (!isForAdmin || targetType !== 'profile' || !isUuid(targetId) || targetId === identity) {
    return null;
  }
  return `${EVENT_LINK_ORIGIN}/admin/guides?id=${encodeURIComponent(targetId)}`;
}
