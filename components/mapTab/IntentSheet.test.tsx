import { fireEvent, render, screen } from '@testing-library/react-native';

import { activeIntentFilters, defaultMapIntent, type MapIntent } from '@/lib/map/mapIntent';

import { IntentSheet } from './IntentSheet';

function open(mode: MapIntent['mode']) {
  const onApply = jest.fn<void, [MapIntent]>();
  const intent = { ...defaultMapIntent(), mode };
  render(<IntentSheet intent={intent} onApply={onApply} onClose={jest.fn()} />);
  const choose = (name: string | RegExp) => fireEvent.press(screen.getByRole('radio', { name }));
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
  const apply = () => {
    press('Применить фильтры карты');
    const [applied] = onApply.mock.lastCall ?? [];
    return applied && activeIntentFilters(applied);
  };
  return { choose, press, apply };
}

it('takes a period once it has a day, and one day is enough', () => {
  const { choose, press, apply } = open('events');
  choose('Выбрать даты');
  expect(apply()).toBeUndefined();
  screen.getByRole('alert');
  fireEvent.press(screen.getAllByText('15')[0]!);
  const { from, to } = apply() ?? {};
  expect(from).toMatch(/-15$/);
  expect(to).toBeUndefined();
  press('Сбросить фильтры карты');
  expect(apply()).toMatchObject({ period: 'upcoming', from: undefined });
});

it('asks for people in their own words', () => {
  const { choose, apply } = open('people');
  expect(screen.queryByText(/Дисциплина/)).toBeNull();
  choose('На карте сейчас');
  expect(apply()).toMatchObject({ people: 'rider' });
});
