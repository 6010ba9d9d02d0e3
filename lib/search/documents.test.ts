/*
 * Builds search records from a place, a race and a ride, and checks by which words they are found
 * and where they lead. Places go through catalogDocuments, in one test on to rankResults; the race
 * and the ride go straight to eventDocuments, so no date decides whether they are kept.
 */
import { buildDiscoveryItems } from '@/lib/events/discovery';
import type { SocialEvent } from '@/lib/events/event';
import type { Place } from '@/lib/places/place';
import { eventRecord } from '@/test/events';
import { placeWith } from '@/test/places';
import { raceRecord } from '@/test/races';

import { catalogDocuments, eventDocuments } from './documents';
import { rankResults } from './ranking';

const place = placeWith({
  id: 'osm:node/1',
  name: 'Мото-Юг',
  aliases: ['Южный мотоцентр'],
  categories: ['motorcycle_service', 'motorcycle_shop'],
  latitude: 47.2,
  longitude: 38.9,
  address: 'Таганрог, улица Чехова, 10',
  region: 'Ростовская область',
});

/**
 * Each call passes a fresh array, so records cached for one catalog don't serve another test.
 */
const catalog = (...places: Place[]) =>
  catalogDocuments({ places, races: [], events: [] }, new Date('2026-09-20'));

it('finds a place by what it is and where it is', () => {
  // Both places match «ремонт» through the words of their category; the second has no Таганрог in
  // its address or region, so it must fall out.
  const documents = catalog(place, { ...place, id: 'far', region: 'Москва', address: null });
  const [found, ...others] = rankResults(documents, 'ремонт таганрог');
  expect(others).toEqual([]);
  expect(found).toMatchObject({
    key: 'place:osm:node/1',
    kind: 'place',
    subtitle: 'Таганрог, улица Чехова, 10, Ростовская область',
    detail: 'Мотосервисы · Мотомагазины',
    coordinate: [38.9, 47.2],
    href: { pathname: '/place/[id]', params: { id: 'osm:node/1' } },
  });
});

it('leaves out places without a category or a true position, and repeated ones', () => {
  // The second place repeats the id of the first, and the first one's name stays; '2' has no
  // category and '3' no latitude.
  const documents = catalog(
    place,
    { ...place, name: 'Ещё раз' },
    { ...place, id: '2', categories: [] },
    { ...place, id: '3', latitude: NaN },
  );
  expect(documents.map(({ title }) => title)).toEqual(['Мото-Юг']);
});

const ride = eventRecord({ id: '7', city: 'Таганрог', region: 'Ростовская область' });
const race = raceRecord({ id: '9', country_code: 'BY', status: 'cancelled' });

it('offers races and public events with the words that riders use for them', () => {
  const hidden = { ...ride, id: '8', status: 'draft' } as unknown as SocialEvent;
  // «Отменено · 2026-09-12» has the form that eventDocuments builds itself for an item without a
  // marker.
  expect(eventDocuments(buildDiscoveryItems([race], [ride, hidden]))).toMatchObject([
    {
      key: 'race:9',
      kind: 'race',
      detail: 'Отменено · 2026-09-12',
      aliases: ['Беларусь Белоруссия', 'мотокросс', 'гонка соревнование'],
      href: '/race/9',
    },
    {
      key: 'event:7',
      kind: 'event',
      subtitle: 'Таганрог · Ростовская область · Карьер',
      detail: expect.stringMatching(/^Эндуро · 12 сентября/),
      aliases: ['эндуро', 'выезд покатушка'],
      coordinate: [63.05, 57.67],
      href: '/event/7',
    },
  ]);
});
