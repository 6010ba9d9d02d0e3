/*
 * Renders the heading of a published ride under a controlled clock and checks that its state line
 * follows the time.
 */
import { act, render, screen } from '@testing-library/react-native';

import type { SocialEvent } from '@/lib/events/event';
import { passTime, setWallTime } from '@/test/platform/clock';

import { EventHeading } from './EventTexts';

const HOUR = 3_600_000;

test('the page of an outing says when its day has come and gone', () => {
  const start = Date.parse('2027-06-12T07:00:00Z');
  setWallTime(start - 8 * HOUR);
  const event = {
    kind: 'ride',
    status: 'published',
    audience: 'everyone',
    title: 'Карьер',
    starts_at: new Date(start).toISOString(),
    duration_minutes: 240,
    timezone: 'Europe/Moscow',
  } as SocialEvent;
  render(<EventHeading event={event} />);
  expect(screen.queryByText(/^Выезд с/)).toBeNull();
  // This brings the clock exactly to the start, which already counts as begun. act flushes the
  // updates of the ticking clock before the text is looked up.
  act(() => passTime(8 * HOUR));
  screen.getByText('Выезд сегодня');
  // 07:00 UTC plus 14 hours is midnight in Moscow, ten hours after the planned 240 minutes have
  // run out.
  act(() => passTime(14 * HOUR));
  screen.getByText('Выезд состоялся');
});
