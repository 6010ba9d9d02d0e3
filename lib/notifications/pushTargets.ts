/*
 * Turns a tapped notification into a function that opens its screen. findOpening picks the rule
 * for the payload's type; the rule checks the ids and, where it matters, the account, and some
 * rules ask the server first. A function means there is something to open, null that nothing is
 * left to see, and a throw that the tap can't be judged now. The tap handlers finish a tap that
 * got null and keep one that threw. Nothing navigates before the returned function is called, so
 * the caller can still drop it.
 */
import type { Href } from 'expo-router';

import { captureAccount } from '@/lib/account/accountGuard';
import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { hasCode } from '@/lib/backend/failureText';
import { fieldsOf } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import { isEventId } from '@/lib/events/eventUrl';
import { savePendingEventId } from '@/lib/events/pendingEvent';
import { openUrl } from '@/lib/platform/links';
import { openRoute } from '@/lib/platform/navigation';
import type { NotificationTap } from '@/lib/platform/notifications';
import { raceWeekend, weekendRoute } from '@/lib/races/raceWeekend';
import { groupCommand } from '@/lib/recording/groupCommand';
import { useRecordingGroup } from '@/lib/recording/groups';

import { guideModerationUrl } from './notificationKinds';
import { directNotification, recommendationRoute, type PushData } from './notificationPayloads';
import { recommendationActivity } from './recommendationActivity';

/*
 * Where each type of push leads. A rule answers what opens it, or null when there is nothing to see
 * any more. It fails as long as nobody can tell: without a network, or while another rider is signed
 * in. Then the tap waits.
 */

type Opening = (() => void | Promise<void>) | null;
type Rule = (data: PushData, tapId: string) => Opening | Promise<Opening>;

const opens = (route: Href) => () => openRoute(route);

/**
 * Throws instead of answering null, because null would make the tap handlers remember the tap as
 * handled, while a throw leaves it waiting for the right account.
 */
function assertThat(isSo: boolean): void {
  if (!isSo) throw new Error('push_not_for_now');
}

/** The account, when the push is for it. */
function recipient({ recipientId }: PushData): string {
  const { accountId } = captureAccount();
  assertThat(recipientId === accountId);
  return accountId;
}

/**
 * The ids end up in routes and server arguments, so anything that isn't a UUID stops here before
 * either is built.
 */
function uuidOf(value: unknown): string {
  if (!isUuid(value)) throw new Error('push_without_target');
  return value;
}

/**
 * Makes undefined null as well, since opensAllowed compares strictly with null; false or 0 would
 * still count as an answer.
 */
const received = (answer: unknown) => answer ?? null;

/** Opens the screen if the server lets the rider see what is there, and nothing if it refuses. */
async function opensAllowed(
  question: Promise<unknown>,
  refusals: readonly string[],
  route: Href,
): Promise<Opening> {
  try {
    // The await has to stand inside the try, or a rejected question would pass the catch by.
    return (await question) === null ? null : opens(route);
  } catch (error) {
    // Only the listed refusals are a final no. Any other failure, such as a lost network, goes on
    // to the caller, and the tap is tried again.
    if (refusals.some((code) => hasCode(error, code))) return null;
    throw error;
  }
}

const CLUB_REFUSALS = ['forbidden', 'club_not_found'];

const club: Rule = (data) => {
  const id = uuidOf(data.clubId);
  recipient(data);
  // The content doesn't matter here: whatever the server answers becomes true, so only a refusal
  // leads to null.
  const seen = callBackend('club_snapshot', { p_id: id }, () => true);
  return opensAllowed(seen, CLUB_REFUSALS, `/club/${id}`);
};

const group: Rule = async (data) => {
  const groupId = uuidOf(data.groupId);
  recipient(data);
  const snapshot = await groupCommand('snapshot', { groupId });
  // The store is filled before the route opens, and only in here, so an opening that gets dropped
  // leaves the recording group as it was.
  return () => {
    useRecordingGroup.getState().setGroup(snapshot);
    openRoute('/recording/group');
  };
};

const ride: Rule = (data) => {
  captureAccount();
  return opens(`/session/${uuidOf(data.sessionId)}`);
};

/**
 * `read` is the server function that has to answer before the route opens. The profile route
 * ignores the id, because it is reached only when the target is the rider's own account.
 */
const GUIDE_TARGETS: Readonly<Record<string, { read: string; route: (id: string) => Href }>> = {
  profile: { read: 'guide_detail', route: () => '/guides/manage/profile' },
  request: { read: 'guide_request_detail', route: (id) => `/guides/request/${id}` },
  trip: { read: 'guide_trip_detail', route: (id) => `/guides/trip/${id}` },
};

const guide: Rule = async (data) => {
  const { targetType, recipientId } = data;
  const targetId = uuidOf(data.targetId);
  const account = recipient(data);
  const target = GUIDE_TARGETS[String(targetType)];
  if (!target) throw new Error('push_without_target');
  // Somebody else's profile leads to a moderation URL instead of a screen. Without one the rule
  // throws, so the tap waits and isn't finished.
  if (targetType === 'profile' && targetId !== account) {
    const rights = fieldsOf(await callBackend('guide_capabilities', {}, received));
    const url = guideModerationUrl(
      { targetId, targetType, recipientId },
      account,
      rights.admin === true,
    );
    if (!url) throw new Error('push_for_administrators');
    return () => openUrl(url);
  }
  const seen = callBackend(target.read, { p_id: targetId }, received);
  return opensAllowed(seen, ['forbidden', 'unavailable'], target.route(targetId));
};

const RULES: Readonly<Record<string, Rule>> = {
  app_support: (data) => {
    recipient(data);
    return opens('/messages/support');
  },
  async rider_recommendation(data) {
    const id = uuidOf(data.notificationId);
    const target = await recommendationActivity(recipient(data), id);
    return target && opens(recommendationRoute(target));
  },
  weekend_races(data) {
    const { weekendScope: scope } = data;
    const weekend = raceWeekend(data.weekendFrom, data.weekendTo);
    // An unknown scope makes the tap wait, while a missing one becomes 'national' below:
    // weekendFrom 2030-06-01 and weekendTo 2030-06-02 alone lead to the national list.
    assertThat(scope === undefined || scope === 'local' || scope === 'national');
    recipient(data);
    if (!weekend) throw new Error('push_without_target');
    return opens(weekendRoute(weekend, scope === 'local' ? 'local' : 'national'));
  },
  garage_maintenance(data) {
    const { motorcycleId } = data;
    if (!isEventId(motorcycleId)) throw new Error('push_without_target');
    recipient(data);
    return opens({ pathname: '/garage', params: { motorcycleId } });
  },
  friend_request: (data) => {
    recipient(data);
    return opens('/settings/connections?section=requests');
  },
  friend_accepted: (data) => {
    recipient(data);
    return opens('/settings/connections');
  },
  guide,
  race_cancelled: (data, tapId) => {
    recipient(data);
    // The tap's id makes the route differ for two pushes about the same race. A tap with the id
    // race_cancelled ends in ?refresh=race_cancelled.
    return opens(`/race/${uuidOf(data.raceId)}?refresh=${encodeURIComponent(tapId)}`);
  },
  group_invitation: (data) => {
    recipient(data);
    return opens(`/recording/invitation/${uuidOf(data.groupId)}`);
  },
  group_sos: group,
  group_resolved: group,
  async direct_message(data) {
    const message = directNotification(data);
    if (!message) throw new Error('push_without_target');
    const { accountId } = captureAccount();
    // A message may come without a recipient. The current account then takes its place, and the
    // check fails only when another rider is named.
    assertThat((message.recipientId ?? accountId) === accountId);
    const row = supabase
      .from('dm_conversations')
      .select('id')
      .eq('id', message.conversationId)
      .maybeSingle();
    // With maybeSingle a missing row is an empty answer and no error, so `found` is no string and
    // the tap ends with null.
    const found = await asAccount(row, (answer) => fieldsOf(answer).id);
    return typeof found === 'string' ? opens(`/messages/${found}`) : null;
  },
  club_invite: club,
  club_request: club,
  club_decision: club,
  club_chat(data) {
    const id = uuidOf(data.clubId);
    recipient(data);
    const seen = callBackend('messenger_context', { p_kind: 'team', p_id: id }, () => true);
    return opensAllowed(seen, CLUB_REFUSALS, `/messages/team/${id}`);
  },
  event_chat(data) {
    const id = uuidOf(data.eventId);
    recipient(data);
    const seen = callBackend('messenger_context', { p_kind: 'event', p_id: id }, received);
    // 42501 is PostgreSQL's code for insufficient privilege. Unlike in the club chat, a null
    // answer opens nothing either.
    return opensAllowed(seen, ['42501'], `/messages/event/${id}`);
  },
  async social_event({ eventId }) {
    if (!isEventId(eventId)) throw new Error('push_without_target');
    // Opens once the rider has signed in and is set up, whoever that is.
    return () => savePendingEventId(eventId);
  },
  badge_earned: () => {
    captureAccount();
    return opens('/(tabs)/profile');
  },
  record_beaten: ride,
  comment: ride,
};

/** What opens the thing that the tapped notification is about; null: nothing does any more. */
export async function findOpening({ id, data }: NotificationTap): Promise<Opening> {
  const fields: PushData = fieldsOf(data);
  const type = String(fields.type);
  // A plain lookup would also find inherited names, such as 'constructor', and call them as rules.
  if (!Object.hasOwn(RULES, type)) throw new Error('unknown_push');
  return RULES[type]!(fields, id);
}
