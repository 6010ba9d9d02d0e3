import type { DiscoveryItem } from '@/lib/events/discovery';
import type { Place } from '@/lib/places/place';
import type { Race } from '@/lib/races/race';
import { placeWith } from '@/test/places';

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

const catalog = (...places: Place[]) =>
  catalogDocuments({ places, races: [], events: [] }, new Date('2026-09-20'));

it('finds a place by what it is and where it is', () => {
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
  const documents = catalog(
    place,
    { ...place, name: 'Ещё раз' },
    { ...place, id: '2', categories: [] },
    { ...place, id: '3', latitude: NaN },
  );
  expect(documents.map(({ title }) => title)).toEqual(['Мото-Юг']);
});

const ride: DiscoveryItem = {
  source: 'event',
  event: { id: '7', status: 'published' },
  key: 'event:7',
  kind: 'ride',
  title: 'Утро в холмах',
  day: '2026-09-26',
  endDay: '2026-09-26',
  city: 'Таганрог',
  region: 'Ростовская область',
  place: '',
  discipline: 'enduro',
  cancelled: false,
  approximate: true,
  point: { latitude: 47.2, longitude: 38.9 },
};
const race: DiscoveryItem = {
  ...ride,
  source: 'race',
  race: { id: '9', country_code: 'BY' } as Race,
  country: 'BY',
  key: 'race:9',
  kind: 'race',
  discipline: 'mx',
  cancelled: true,
  point: undefined,
};

it('offers races and public events with the words that riders use for them', () => {
  const hidden: DiscoveryItem = { ...ride, key: 'event:8', event: { id: '8', status: 'draft' } };
  expect(eventDocuments([ride, hidden, race])).toMatchObject([
    {
      key: 'event:7',
      kind: 'event',
      subtitle: 'Таганрог · Ростовская область',
      detail: 'Эндуро · 26 сентября',
      aliases: ['эндуро', 'выезд покатушка'],
      coordinate: [38.9, 47.2],
      href: '/event/7',
    },
    {
      key: 'race:9',
      kind: 'race',
      detail: 'Отменено · 2026-09-26',
      aliases: ['Беларусь Белоруссия', 'мотокросс', 'гонка соревнование'],
      href: '/race/9',
    },
  ]);
});
