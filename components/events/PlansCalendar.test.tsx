import { fireEvent, render, screen } from '@testing-library/react-native';

import { buildDiscoveryItems } from '@/lib/events/discovery';
import type { SocialEvent } from '@/lib/events/event';
import { setWallTime } from '@/test/platform/clock';

import { PlansCalendar } from './PlansCalendar';

jest.mock('expo-router', () => ({ router: { push: jest.fn() }, useFocusEffect: () => {} }));

it('comes back to today and to the next plan from any month that the rider has leafed to', () => {
  setWallTime(Date.parse('2027-06-12T09:00:00Z'));
  const outing = {
    id: 'sands',
    author_id: 'anna',
    kind: 'ride',
    status: 'published',
    title: 'Пески',
    starts_at: '2027-07-03T07:00:00Z',
    duration_minutes: 120,
    experiences: [],
  } as unknown as SocialEvent;
  const calledOff = {
    ...outing,
    id: 'forest',
    status: 'cancelled',
    starts_at: '2027-06-26T07:00:00Z',
  } as SocialEvent;
  render(
    <PlansCalendar
      items={buildDiscoveryItems([], [outing, calledOff])}
      attendance={{}}
      identity="anna"
      loading={false}
      error=""
      onRetry={() => {}}
      onClose={() => {}}
    />,
  );
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
  for (const [jump, month] of [
    ['Сегодня', /^июнь 2027/],
    ['Ближайший план →', /^июль 2027/],
    ['Ближайший план →', /^июль 2027/],
  ] as const) {
    press('Следующий месяц');
    press('Следующий месяц');
    press(jump);
    expect(screen.getByText(month)).toBeOnTheScreen();
  }
  expect(screen.getByText('Пески')).toBeOnTheScreen();
});
