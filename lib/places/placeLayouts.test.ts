import { TRACK_DIRECTORY } from '@/lib/config/settings';
import { placeWith } from '@/test/places';

import { getPlaceLayouts } from './placeLayouts';

const image = {
  verification: 'verified_image',
  url: `${TRACK_DIRECTORY.imageOrigin}/storage/track/7/plan_1.png?v=2`,
  width: 20_000,
  height: 2000,
  sha256: 'a'.repeat(64),
};
const entry = (fields: object = {}) => ({
  sourceId: 'mototrek:7',
  name: ' Большая ',
  url: `${TRACK_DIRECTORY.origin}/track/7`,
  schemaImage: image,
  facts: { lengthM: 30_000, heightDifference: 0, leftTurns: 201, elementsCount: 12 },
  reportedFlags: { light: 'true', season: true },
  contacts: { trackVideo: 'javascript:alert(1)', whatsApp: '+79050000001' },
  observedAt: '2026-05-03',
  ...fields,
});
const layoutsOf = (layouts: unknown, version = 1) =>
  getPlaceLayouts(placeWith({ mototrek: { version, layouts } }));

it('reads what is sound in a layout', () => {
  expect(layoutsOf([entry()])).toEqual([
    {
      id: 'mototrek:7',
      name: 'Большая',
      sourceUrl: `${TRACK_DIRECTORY.origin}/track/7`,
      observedAt: '2026-05-03',
      image: {
        url: image.url,
        cacheKey: `place-schema:${image.sha256}`,
        width: 20_000,
        height: 2000,
      },
      facts: [
        { label: 'Длина', value: expect.stringMatching(/^30\s000 м$/) },
        { label: 'Элементы', value: '12' },
        { label: 'Сезон', value: 'Круглый год' },
      ],
      links: [{ label: 'WhatsApp', url: 'https://wa.me/79050000001' }],
    },
  ]);
});

it.each<[string, object]>([
  ['another track', { url: `${TRACK_DIRECTORY.origin}/track/8` }],
  ['a query', { url: `${TRACK_DIRECTORY.origin}/track/7?a=1` }],
  ['another host', { url: 'https://elsewhere.example/track/7' }],
  ['no name', { name: ' ' }],
  ['a foreign id', { sourceId: 'track:7' }],
])('drops a layout with %s, so that a sound one of its id counts', (_name, fields) => {
  expect(layoutsOf([entry(fields), entry({ name: 'Вторая' }), entry()])).toMatchObject([
    { name: 'Вторая' },
  ]);
});

it.each<[string, object]>([
  ['unverified', { verification: 'pending' }],
  ['from elsewhere', { url: 'https://elsewhere.example/storage/track/7/plan.png' }],
  ['too large', { height: 2001 }],
  ['without a sound digest', { sha256: 'A'.repeat(64) }],
])('shows no picture that is %s', (_name, fields) => {
  expect(layoutsOf([entry({ schemaImage: { ...image, ...fields } })])).toMatchObject([
    { image: null },
  ]);
});

it('reads twenty layouts of the known version only, and no date that never was', () => {
  expect(layoutsOf([entry()], 2)).toEqual([]);
  expect(layoutsOf([...Array.from({ length: 20 }, () => null), entry()])).toEqual([]);
  expect(layoutsOf([entry({ observedAt: '2026-02-30' })])[0]?.observedAt).toBeNull();
});
