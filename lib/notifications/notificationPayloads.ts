import type { Href } from 'expo-router';

import { isRecord } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';

/** What a notification carries. It comes from outside: each value counts once it was looked at. */
export type PushData = Partial<
  Record<
    | 'type'
    | 'recipientId'
    | 'notificationId'
    | 'weekendFrom'
    | 'weekendTo'
    | 'weekendScope'
    | 'motorcycleId'
    | 'garageReminderIds'
    | 'targetId'
    | 'targetType'
    | 'raceId'
    | 'groupId'
    | 'conversationId'
    | 'clubId'
    | 'eventId'
    | 'sessionId',
    unknown
  >
>;

/** Ids in notifications may be of any UUID version. */
export { isUuid as isNotificationUuid };

export interface DirectNotification {
  conversationId: string;
  recipientId?: string;
}

/** The conversation that a push about a direct message names. */
export function directNotification(data: unknown): DirectNotification | null {
  if (!isRecord(data) || data.type !== 'direct_message') return null;
  const { conversationId, recipientId } = data;
  if (!isUuid(conversationId)) return null;
  if (recipientId === undefined) return { conversationId };
  return isUuid(recipientId) ? { conversationId, recipientId } : null;
}

/** Where an idea for a ride leads. */
export interface RecommendationTarget {
  kind: 'session' | 'place' | 'create_ride' | 'record_ride';
  target: string;
}

const PLACE_ID = /^[A-Za-z0-9][\w:./-]{0,179}$/;

export function recommendationTarget(value: unknown): RecommendationTarget | null {
  if (!isRecord(value)) return null;
  const { kind, target } = value;
  if (typeof target !== 'string') return null;
  switch (kind) {
    case 'session':
      return isUuid(target) ? { kind, target } : null;
    case 'place':
      return PLACE_ID.test(target) && !target.includes('..') ? { kind, target } : null;
    case 'create_ride':
    case 'record_ride':
      return target === 'once' ? { kind, target } : null;
    default:
      return null;
  }
}

export function recommendationRoute({ kind, target }: RecommendationTarget): Href {
  switch (kind) {
    case 'place':
      return { pathname: '/place/[id]', params: { id: target } };
    case 'session':
      return { pathname: '/session/[id]', params: { id: target } };
    case 'create_ride':
      return '/event/create';
    case 'record_ride':
      return '/(tabs)/go';
  }
}
