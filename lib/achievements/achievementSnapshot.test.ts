import { achievementLevel } from './achievementLevel';
import { parseAchievementSnapshot } from './achievementSnapshot';

const tier = (changes: object = {}) => ({
  id: 'first',
  tier_order: 1,
  target: 5,
  name: 'Полбака',
  description: 'Проедьте 5 км',
  earned: true,
  earned_at: null,
  ...changes,
});

const series = (changes: object = {}) => ({
  id: 'longest',
  unit: 'km',
  icon: 'map-pin',
  tiers: [tier()],
  name: 'Дальний круг',
  description: 'Самый длинный заезд',
  metric: 'longest_km',
  sort_order: 1,
  value: 7.5,
  current_value: 0,
  ...changes,
});

const payload = (changes: object = {}) => ({
  version: 1,
  series: [series()],
  timezone: 'Europe/Moscow',
  as_of: '2026-05-02T07:00:00+00:00',
  weekly_days: 1,
  current_streak: 2,
  ...changes,
});

const withTiers = (...tiers: unknown[]) => payload({ series: [series({ tiers })] });

it('sorts series and tiers, and lends a tier the pictures of its series', () => {
  const own = { icon: 'sun', icon_url: 'https://velq.example/sun.png' };
  const tiers = [
    tier({ id: 'c', tier_order: 3, target: 50, ...own }),
    tier({ id: 'a', tier_order: 1, target: 5, icon: '' }),
    tier({ id: 'b', tier_order: 2, target: 20 }),
  ];
  const icon_url = 'https://velq.example/pin.png';
  const { series: read } = parseAchievementSnapshot(
    payload({
      series: [
        series({ id: 'z', sort_order: 2, tiers: [tier({ id: 'z' })] }),
        series({ id: 'y', sort_order: 2, tiers: [tier({ id: 'y' })] }),
        series({ tiers, icon_url }),
      ],
    }),
  );
  expect(read.map(({ id }) => id)).toEqual(['longest', 'y', 'z']);
  expect(read[0]!.tiers.map(({ id, icon, iconUrl }) => [id, icon, iconUrl])).toEqual([
    ['a', 'map-pin', icon_url],
    ['b', 'map-pin', icon_url],
    ['c', own.icon, own.icon_url],
  ]);
  expect(parseAchievementSnapshot(payload({ series: [] })).series).toEqual([]);
});

it.each([
  ['invalid_payload', null],
  ['invalid_payload', []],
  ['invalid_payload', payload({ series: [null] })],
  ['invalid_payload', withTiers([])],
  ['unsupported_version', payload({ version: '1', series: null })],
  ['invalid_array', payload({ series: {} })],
  ['invalid_array', payload({ series: [series({ tiers: undefined })] })],
  ['duplicate_series', payload({ series: [series(), series({ unit: 'miles' })] })],
  ['invalid_unit', payload({ series: [series({ unit: 'miles', icon: '' })] })],
  ['duplicate_tier', payload({ series: [series(), series({ id: 'other' })] })],
  ['invalid_number', withTiers(tier({ target: -1 }))],
  ['invalid_number', withTiers(tier({ target: '5' }))],
  ['invalid_tier', withTiers(tier({ target: 0 }))],
  ['invalid_tier', withTiers(tier({ tier_order: 1.5 }))],
  ['invalid_tier', withTiers(tier({ earned: 1, name: '' }))],
  ['invalid_text', withTiers(tier({ icon_url: '' }))],
  ['invalid_text', withTiers(tier({ earned_at: '' }))],
  ['invalid_date', withTiers(tier({ earned_at: 'вчера' }))],
  ['invalid_date', withTiers(tier({ earned_at: 'May 2026' }))],
  ['invalid_tier_order', withTiers()],
  ['invalid_tier_order', withTiers(tier(), tier({ id: 'second', target: 9 }))],
  ['invalid_tier_order', withTiers(tier(), tier({ id: 'second', tier_order: 2 }))],
  ['invalid_text', payload({ series: [series({ name: '   ' })] })],
  ['invalid_number', payload({ series: [series({ value: NaN })] })],
  ['invalid_text', payload({ timezone: null, as_of: 'never' })],
  ['invalid_date', payload({ as_of: 'never', weekly_days: -1 })],
  ['invalid_number', payload({ current_streak: null })],
])('refuses with "%s" what begins to be wrong there (%#)', (code, value) => {
  expect(() => parseAchievementSnapshot(value)).toThrow(`achievement_${code}`);
});

it.each([
  [null, 'Новичок', 500, 0],
  [-5, 'Новичок', 500, 0],
  [499.9, 'Новичок', 1, 0.998],
  [500, 'Любитель', 1000, 0],
  [5999, 'Эксперт', 1, 2999 / 3000],
  [6000, 'Про', 0, 1],
])('%s points: %s', (xp, label, remaining, progress) => {
  const level = achievementLevel(xp);
  expect([level.current.label, level.remaining, level.progress]).toEqual([
    label,
    remaining,
    progress,
  ]);
});
