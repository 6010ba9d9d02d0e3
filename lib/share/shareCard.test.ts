/*
 * Checks what goes onto a shared picture of a ride: the boxes for map and photo, the shortened and
 * wrapped texts, the labels made from a stored session, and the route line. The expected values
 * are written out in full, so a change to a size, a text limit or a Russian wording has to be made
 * here too.
 */
import type { LocalSession } from '@/lib/db/localSession';
import { METRES_PER_DEGREE, pointAt } from '@/test/trackPoints';

import { shareCardLayout } from './shareCard';
import { shareCardLabels } from './shareCardLabels';
import { shareRoute } from './shareRoute';
import { shareText, shareTextLines } from './shareText';

const RIDE: LocalSession = {
  id: 'ride',
  ownerId: 'anna',
  recordingContext: { kind: 'personal' },
  motorcycleId: null,
  type: 'enduro',
  startedAt: '2026-05-02T09:00:00.000Z',
  finishedAt: '2026-05-02T11:00:00.000Z',
  durationSec: 3600,
  distanceM: 12_345,
  maxSpeedKmh: 90.49,
  avgSpeedKmh: null,
  elevationGainM: null,
  synced: true,
};

// Pairs are y and height. A story leaves 1920 - 2 * 414 = 1092 pixels; with a photo the map takes
// 37 % of that, 404, and the photo gets 1092 - 404 - 18 = 670.
it.each([
  ['story', false, [414, 0], [414, 1092]],
  ['story', true, [414, 670], [1102, 404]],
  ['post', false, [414, 0], [414, 522]],
  ['post', true, [414, 311], [743, 193]],
] as const)('places map and photo on a %s, with a photo: %s', (format, hasPhoto, photo, map) => {
  const layout = shareCardLayout(format, hasPhoto);
  expect([layout.photo.y, layout.photo.height]).toEqual(photo);
  expect([layout.map.y, layout.map.height]).toEqual(map);
});

// The emoji takes two UTF-16 units, so counting by string length would cut 36 of them too early.
// The ellipsis counts towards the limit.
it('cuts texts by the characters that a rider sees', () => {
  expect(shareText(' Кавказ\t\n Приэльбрусье\u0007 ', 40)).toBe('Кавказ Приэльбрусье');
  expect(shareText('🏍'.repeat(36), 36)).toBe('🏍'.repeat(36));
  expect(shareText('🏍'.repeat(37), 36)).toBe(`${'🏍'.repeat(35)}…`);
});

const a = (count: number) => 'а'.repeat(count);
// A line holds 40 characters. A space at the break disappears while a hyphen stays on its line,
// and what doesn't fit into the second line ends in an ellipsis.
it.each([
  ['nothing', '  ', []],
  ['one full line', a(40), [a(40)]],
  ['a word without end', a(60), [a(40), a(20)]],
  ['a space right behind the line', `${a(40)} ${a(5)}`, [a(40), a(5)]],
  ['a hyphen at the end of the line', `${a(39)}-${a(5)}`, [`${a(39)}-`, a(5)]],
  ['a space behind a hyphen', `${a(20)}-${a(18)} ${a(5)}`, [`${a(20)}-${a(18)}`, a(5)]],
  ['more than two lines', `${a(30)} ${a(70)}`, [a(30), `${a(39)}…`]],
])('breaks %s', (_what, text, lines) => {
  expect(shareTextLines(text)).toEqual(lines);
});

it('says what is known of the ride', () => {
  // Given speeds replace those of the session: 44.5 is rounded to 45, and -1 counts as unknown
  // although the session has a maximum.
  const speeds = { average: 44.5, maximum: -1 };
  const place = 'Коломна и окрестности';
  expect(shareCardLabels(RIDE, ' ', { place, terrain: 'Лес', speeds })).toEqual({
    name: 'Райдер',
    date: '2 мая 2026 г.',
    distance: '12,3',
    duration: '1 ч 0 мин',
    average: '45',
    maximum: undefined,
    motorcycle: '',
    location: ['Лес · Коломна и окрестности'],
    type: 'ЭНДУРО',
  });
  const unknown = {
    ...RIDE,
    startedAt: '',
    distanceM: null,
    durationSec: 59,
    type: 'free',
  } as const;
  // No speeds are passed here, so the maximum of 90.49 comes from the session and is rounded down
  // to 90.
  expect(shareCardLabels(unknown, 'Анна')).toMatchObject({
    date: 'Заезд VELQ',
    distance: '—',
    duration: '< 1 мин',
    maximum: '90',
    location: [],
    type: 'МОЙ ЗАЕЗД',
  });
});

it('draws a ride without crossing its breaks', () => {
  const route = shareRoute([
    pointAt(0),
    pointAt(30),
    // Alone between two breaks: neither drawn nor part of the area.
    pointAt(61, 9000),
    pointAt(70, 700, { segmentStart: true }),
    pointAt(80),
    // Not later than the last one.
    pointAt(80, 5000),
    pointAt(90, 900),
    pointAt(100, 1000),
  ]);
  // Positions hold longitude first. Latitudes are turned back into metres north of 54.9, the unit
  // in which the points were given.
  const northM = route.shape.geometry.coordinates.map((line) =>
    line.map(([, lat = 0]) => Math.round((lat - 54.9) * METRES_PER_DEGREE)),
  );
  // The point that isn't later than the one before is left out and also ends the line, so 800 and
  // 900 stay unconnected.
  expect(northM).toEqual([
    [0, 300],
    [700, 800],
    [900, 1000],
  ]);
  // The northern edge lies 100 m beyond the last drawn point at 1000 m; the lone point at 9000 m
  // doesn't move it.
  expect(route.bounds?.ne[1]).toBeCloseTo(54.9 + 1100 / METRES_PER_DEGREE, 9);
  expect(route.available).toBe(true);
});

it.each([
  ['one point', [pointAt(0)]],
  ['a rider who stands still', [pointAt(0, 0), pointAt(1, 0)]],
  ['a step over the date line', [pointAt(0, 0, { lng: 179.9 }), pointAt(1, 0, { lng: -179.9 })]],
])('has nothing to draw of %s', (_what, points) => {
  expect(shareRoute(points).available).toBe(false);
});
