import type { DiscoveryItem } from '@/lib/events/discoveryItem';

import type { ScorableItem } from './score';

interface EventSearchText extends ScorableItem {
  key: string;
  kind: 'race' | 'event';
}

const known = new WeakMap<DiscoveryItem, EventSearchText>();

/** The words by which an event is found, also by the text filter of the events tab. */
export function eventSearchText(item: DiscoveryItem): EventSearchText {
  // One record for each item: the search hangs its prepared texts on it.
  let text = known.get(item);
  if (!text) known.set(item, (text = searchTextOf(item)));
  return text;
}

function searchTextOf(item: DiscoveryItem): EventSearchText {
  const aliases = [
    item.discipline === 'mx' ? 'мотокросс' : 'эндуро',
    item.kind === 'race' ? 'гонка соревнование' : 'выезд покатушка',
  ];
  if (item.source === 'race') {
    aliases.unshift(item.race.country_code === 'BY' ? 'Беларусь Белоруссия' : 'Россия');
  }
  return {
    key: item.key,
    kind: item.source,
    title: item.title,
    // The place of a guided trip is its town, and some towns are regions of their own.
    subtitle: [...new Set([item.city, item.region, item.place])].filter(Boolean).join(' · '),
    detail: '',
    aliases,
  };
}
