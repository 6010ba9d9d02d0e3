import type { SocialEvent } from './event';

type EventPlace = Pick<SocialEvent, 'meeting_area' | 'city' | 'region'>;

const plain = (text: string) => text.toLocaleLowerCase('ru-RU');

/** The place that riders know by name and, when it says more, the town and region. */
export function placeLines({ meeting_area, city, region }: EventPlace): string[] {
  const area = meeting_area.trim();
  const town = [city, region].filter(Boolean).join(', ');
  return [area, plain(area) === plain(town) ? '' : town].filter(Boolean);
}
