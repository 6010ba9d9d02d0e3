import { Expo, type ExpoPushMessage, type ExpoPushTicket } from 'expo-server-sdk';

import type { Outcome, Push, PushService } from './pushService';

function messageOf({ token, title, body, data, ...push }: Push): ExpoPushMessage {
  const secondsLeft = Math.floor((Date.parse(push.expires_at) - Date.now()) / 1000);
  return {
    to: token,
    title,
    body,
    data: { ...data },
    sound: 'default',
    channelId: 'default',
    // Android shows a push with the same tag once. The app knows the tap by it.
    tag: push.notification,
    ttl: Math.max(0, secondsLeft),
    // Others wait until the phone wakes up by itself.
    priority: push.urgency > 0 ? 'high' : 'default',
  };
}

function outcomeOf(ticket: ExpoPushTicket): Outcome {
  if (ticket.status === 'ok') return { outcome: 'sent', ticket: ticket.id };
  switch (ticket.details?.error) {
    case 'DeviceNotRegistered':
      return { outcome: 'gone' };
    case 'MessageTooBig':
      return { outcome: 'refused' };
    // Too many at once, or a fault in the settings of the push service that somebody will mend.
    default:
      return { outcome: 'later' };
  }
}

const isRefusal = (error: unknown) => {
  const status = (error as { statusCode?: number }).statusCode ?? 0;
  return status >= 400 && status < 500 && ![401, 403, 429].includes(status);
};

/** The push service that the tokens of phones belong to. */
export function createExpoPushes(accessToken?: string): PushService {
  const expo = new Expo({ accessToken });

  /** One token that the service can't stand spoils the whole request, so the others go without it. */
  async function send(pushes: readonly Push[]): Promise<readonly Outcome[]> {
    try {
      const tickets = await expo.sendPushNotificationsAsync(pushes.map(messageOf));
      return tickets.map(outcomeOf);
    } catch (error) {
      if (!isRefusal(error)) throw error;
      if (pushes.length === 1) return [{ outcome: 'refused' }];
      const middle = Math.ceil(pushes.length / 2);
      const halves = [pushes.slice(0, middle), pushes.slice(middle)];
      const outcomes: Outcome[] = [];
      for (const half of halves) {
        // What one half has sent must not be sent again because of the other.
        const later = () => half.map(() => ({ outcome: 'later' }) as const);
        outcomes.push(...(await send(half).catch(later)));
      }
      return outcomes;
    }
  }

  return {
    async send(pushes) {
      const known = pushes.filter(({ token }) => Expo.isExpoPushToken(token));
      const outcomes = known.length > 0 ? await send(known) : [];
      return pushes.map((push) => outcomes[known.indexOf(push)] ?? { outcome: 'gone' });
    },
    async findGone(tickets) {
      const receipts = await expo.getPushNotificationReceiptsAsync([...tickets]);
      return tickets.filter((ticket) => {
        const receipt = receipts[ticket];
        return receipt?.status === 'error' && receipt.details?.error === 'DeviceNotRegistered';
      });
    },
  };
}
