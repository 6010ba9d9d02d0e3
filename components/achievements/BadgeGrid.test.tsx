/*
 * Renders three badges and checks their texts: one with a readable date, one with an unreadable
 * date, and one not earned yet.
 */
import { render, screen } from '@testing-library/react-native';

import type { Badge } from '@/lib/achievements/achievementSnapshot';

import { BadgeGrid } from './BadgeGrid';

it('says when a badge was earned, if anybody knows', () => {
  const badge = (id: string, changes: Partial<Badge>): Badge => ({
    id,
    name: id,
    description: 'Завершите первый заезд',
    icon: 'award',
    earned: true,
    earnedAt: null,
    ...changes,
  });
  // The times name no zone and are read as local, so the expected day doesn't depend on where the
  // test runs.
  render(
    <BadgeGrid
      badges={[
        badge('a', { earnedAt: '2026-06-05T12:00:00' }),
        badge('b', { earnedAt: 'вчера' }),
        badge('c', { earned: false, earnedAt: '2026-06-06T12:00:00', description: '' }),
      ]}
    />,
  );
  expect(screen.getAllByText('Получено')).toHaveLength(2);
  // Any text ending in four digits counts, so this also proves that neither the second nor the
  // third badge shows a date.
  expect(screen.getAllByText(/\d{4}$/).map(({ props }) => props.children)).toEqual(['05.06.2026']);
  screen.getByText('Предстоит открыть');
  screen.getByText('Условие пока не указано');
});
