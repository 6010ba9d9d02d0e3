/*
 * Renders the achievement overview and the badge picture from hand-built data and checks the
 * texts, the progress value and the fallbacks that a rider meets. The builders fill in complete
 * defaults, so a case names only what matters to it.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Image } from 'expo-image';

import type { AchievementSeries, AchievementTier } from '@/lib/achievements/achievementSnapshot';

import { AchievementOverview } from './AchievementOverview';
import { BadgeIcon } from './BadgeIcon';

const tier = (target: number, changes: Partial<AchievementTier> = {}): AchievementTier => ({
  id: `tier-${target}`,
  name: `Значок ${target}`,
  description: 'Катайтесь чаще',
  icon: 'zap',
  iconUrl: null,
  earned: false,
  earnedAt: null,
  tierOrder: 1,
  target,
  ...changes,
});

const series = (changes: Partial<AchievementSeries> = {}): AchievementSeries => ({
  id: 'distance',
  name: 'Километры',
  description: 'Дистанция всех заездов',
  metric: 'total_km',
  unit: 'km',
  icon: 'zap',
  iconUrl: null,
  sortOrder: 1,
  value: 0,
  currentValue: 0,
  tiers: [tier(10)],
  ...changes,
});

const overview = (all: AchievementSeries[], changes: object = {}) => (
  <AchievementOverview
    xp={750}
    snapshot={{
      version: 1,
      series: all,
      timezone: 'Europe/Moscow',
      asOf: '2026-06-05T12:00:00',
      weeklyDays: 0,
      currentStreak: 0,
    }}
    {...changes}
  />
);

// Progress is cut, not rounded: 7.95 reads 7,9 and 79 percent, and the 2,1 left adds up with it to
// 10. The 9.7 row guards against floating point, where 10 − 9.7 comes out slightly above 0.3 and
// rounding up would print 0,4. A value of 12 is capped at 10 but still awaits its award, while an
// earned badge is full even at 3.
it.each([
  [7.95, false, '7,9 из 10 км', 'Осталось 2,1 км', 79],
  [9.7, false, '9,7 из 10 км', 'Осталось 0,3 км', 97],
  [12, false, '10 из 10 км', 'Условие выполнено · ожидается начисление', 100],
  [3, true, 'Получено · 10 км', null, 100],
])('a badge at %s of 10 km, earned: %s', (value, earned, figures, left, percent) => {
  render(overview([series({ value, tiers: [tier(10, { earned })] })]));
  screen.getByText(figures);
  if (left) screen.getByText(left);
  const bar = screen.getByLabelText('Прогресс награды «Значок 10»');
  expect(bar).toHaveAccessibilityValue({ now: percent });
});

it.each([
  [3, 'На этой неделе: 3 из 5 дней катания'],
  [5, 'Цель недели выполнена · дней катания: 5'],
])('%s days this week: %s', (currentValue, text) => {
  // The goal is 5 although 3 days already meet the two smaller targets. `value` stays at 0 from
  // the builder, so the 3 in the text can only come from `currentValue`.
  const tiers = [tier(2), tier(3), tier(5)];
  render(overview([series({ metric: 'weekly_days', unit: 'days', currentValue, tiers })]));
  screen.getByText(text);
});

it('folds the collection, and says what a saved one is', () => {
  // Three series are one more than the folded list shows, so "c" is the one that has to be missing
  // until the press.
  const all = ['a', 'b', 'c'].map((id) => series({ id, name: id, tiers: [tier(10, { id })] }));
  render(overview(all, { offline: true }));
  screen.getByText('Показаны сохранённые достижения · 5 июня');
  expect(screen.queryByText('c')).toBeNull();
  fireEvent.press(screen.getByText('Все достижения и условия'));
  screen.getByText('c');
  // `getByRole` throws when it finds more than one match, so this also proves that the overview
  // has a single button.
  expect(screen.getByRole('button')).toBeExpanded();
});

it('shows the level also without a collection', () => {
  const { rerender } = render(<AchievementOverview xp={6000} snapshot={null} loading />);
  screen.getByText('Высший уровень достигнут');
  screen.getByText('Загружаем достижения…');
  // 499 XP is one short of the next level, which tests the edge of the threshold at 500.
  rerender(<AchievementOverview xp={499} snapshot={null} error />);
  screen.getByText('Ещё 1 XP до уровня «Любитель»');
  screen.getByText('Не удалось загрузить достижения. Потяните вниз, чтобы повторить.');
});

it('loads pictures from safe addresses only, and does without one that fails', () => {
  const badge = { ...tier(1), iconUrl: 'https://velq.example/zap.png' };
  const { rerender } = render(<BadgeIcon badge={badge} />);
  fireEvent(screen.UNSAFE_getByType(Image), 'error');
  expect(screen.UNSAFE_queryByType(Image)).toBeNull();
  // The rerender keeps the same component, so a failed picture must be remembered by its address;
  // a flag for the whole component would also block the new one.
  rerender(<BadgeIcon badge={{ ...badge, iconUrl: 'https://velq.example/new.png' }} />);
  screen.UNSAFE_getByType(Image);
  // An address without TLS and one that carries a user name must not reach the image component at
  // all.
  for (const iconUrl of ['http://velq.example/zap.png', 'https://me@velq.example/zap.png']) {
    rerender(<BadgeIcon badge={{ ...badge, iconUrl }} />);
    expect(screen.UNSAFE_queryByType(Image)).toBeNull();
  }
});
