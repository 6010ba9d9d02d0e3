/*
 * Composes the Russian text of an invitation and hands it to the platform's sharing. The link is
 * made first, then the audience decides between a full message and one without details. Date and
 * place have fallback words of their own, so a gap in the event doesn't stop the message.
 */
import { shareText } from '@/lib/platform/share';

import type { SocialEvent } from './event';
import { eventInviteUrl } from './eventUrl';

/*
 * The message with which riders share an event outside the app.
 */

function formatInstant(date: Date, zone: string): string {
  // Throws a RangeError for a zone that the engine doesn't know; `invitationDate` relies on that.
  return date.toLocaleString('ru-RU', {
    timeZone: zone,
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
    timeZoneName: 'shortOffset',
  });
}

/** With the zone, since friends may live elsewhere. */
export function invitationDate(startsAt: string, zone?: string | null): string {
  const date = new Date(startsAt);
  // An invalid date wouldn't throw below but be written out as "Invalid Date".
  if (Number.isNaN(date.getTime())) return 'Дата уточняется';
  let text: string;
  try {
    // An empty zone counts as none, like null.
    text = formatInstant(date, zone || 'UTC');
  } catch {
    text = formatInstant(date, 'UTC');
  }
  return text.replace('GMT', 'UTC');
}

type EventPlace = Partial<Pick<SocialEvent, 'city' | 'region' | 'meeting_area'>>;

/** Every part of the place once, whatever field it stands in. */
export function invitationPlace({ city, region, meeting_area: area }: EventPlace): string {
  // Keyed by the lower-case name, so the first spelling and the first position win: "Москва" with
  // "москва, Московская область" gives "Москва, Московская область".
  const parts = new Map<string, string>();
  for (const part of [city, region, area].flatMap((text) => (text ?? '').split(','))) {
    const name = part.trim();
    const key = name.toLocaleLowerCase('ru-RU');
    // Splitting an empty field still yields one empty part, which is dropped here.
    if (name && !parts.has(key)) parts.set(key, name);
  }
  return [...parts.values()].join(', ') || 'Место уточняется';
}

function headline({ status, kind, title }: SocialEvent): string {
  if (status === 'cancelled') return `Событие отменено «${title.trim()}».`;
  return `${kind === 'race' ? 'Поехали на гонку' : 'Присоединяйся к выезду'} «${title.trim()}»!`;
}

/** Of an event that isn't for everyone, the message tells nothing. */
export function buildEventInviteMessage(event: SocialEvent, link: string): string {
  // Details need exactly "everyone"; whatever other value the audience has gets the closed text.
  const lines =
    event.audience === 'everyone'
      ? [
          headline(event),
          '',
          `📅 ${invitationDate(event.starts_at, event.timezone)}`,
          `📍 ${invitationPlace(event)}`,
          '',
          event.status === 'cancelled' ? 'Подробности:' : 'Подробности и участие:',
          link,
        ]
      : [
          'Приглашение на закрытый выезд в VELQ.',
          'Подробности доступны в приложении тем, у кого есть доступ.',
          '',
          link,
        ];
  return lines.join('\n');
}

export async function shareEvent(event: SocialEvent): Promise<void> {
  // An id that isn't a valid event id makes `eventInviteUrl` throw, so the promise rejects and
  // nothing is shared.
  await shareText(buildEventInviteMessage(event, eventInviteUrl(event.id)));
}
