import { fireEvent, render, screen } from '@testing-library/react-native';

import { defaultDiscoveryFilters } from '@/lib/events/discoveryFilters';
import type { DiscoveryFilters } from '@/lib/events/discoveryItem';

import { DiscoveryFilterSheet } from './DiscoveryFilterSheet';

const HOME: DiscoveryFilters = {
  ...defaultDiscoveryFilters(),
  location: 'nearby',
  origin: { latitude: 57.67, longitude: 63.05, label: 'Ирбит' },
  radiusKm: 80,
};

function open(filters: Partial<DiscoveryFilters> = {}) {
  const onApply = jest.fn<void, [DiscoveryFilters, true?]>();
  render(
    <DiscoveryFilterSheet
      filters={{ ...HOME, ...filters }}
      resetFilters={() => HOME}
      onApply={onApply}
      onClose={jest.fn()}
    />,
  );
  const choose = (name: string) => fireEvent.press(screen.getByRole('radio', { name }));
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
  /** Nothing when the filters can't be applied as they are. */
  const apply = () => {
    onApply.mockClear();
    press('Показать результаты');
    return onApply.mock.lastCall;
  };
  return { choose, press, apply };
}

it('is back at home after a reset, unless the rider looks elsewhere then', () => {
  const { choose, press, apply } = open({ discipline: 'mx', radiusKm: 12.5 });
  expect(apply()).toEqual([{ ...HOME, discipline: 'mx', radiusKm: 12.5 }]);
  press('Сбросить');
  expect(screen.getByLabelText('Свой радиус в километрах').props.value).toBe('80');
  choose('Эндуро');
  expect(apply()).toEqual([{ ...HOME, discipline: 'enduro' }, true]);
  choose('Везде');
  expect(apply()).toEqual([{ ...HOME, discipline: 'enduro', location: 'anywhere' }]);
});

it('looks for outings only once a level or pace is asked for, and for races without them', () => {
  const { choose, press, apply } = open();
  press('Уровень и темп');
  choose('Новичок');
  choose('Быстрый');
  expect(apply()?.[0]).toMatchObject({ kind: 'ride', experience: 'beginner', pace: 'Быстрый' });
  choose('Гонки');
  expect(screen.queryByText('Темп выезда')).toBeNull();
  const [races] = apply() ?? [];
  expect([races?.kind, races?.experience, races?.pace]).toEqual(['race', undefined, undefined]);
});

it('takes a radius with a comma, and none that makes no sense', () => {
  const { choose, apply } = open();
  const radius = () => screen.getByLabelText('Свой радиус в километрах');
  fireEvent.changeText(radius(), '12,5');
  expect(apply()?.[0].radiusKm).toBe(12.5);
  for (const text of ['', '0', 'далеко']) {
    fireEvent.changeText(radius(), text);
    expect(apply()).toBeUndefined();
    screen.getByText('Укажите радиус больше 0 и не более 20 000 км.');
  }
  choose('Везде');
  expect(apply()?.[0]).toMatchObject({ location: 'anywhere', radiusKm: 50 });
  choose('Рядом');
  expect(radius().props.value).toBe('далеко');
});
