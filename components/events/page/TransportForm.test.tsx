import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { saveTransport, type TransportRow } from '@/lib/events/eventCompany';

import { TransportForm } from './TransportForm';

jest.mock('@/lib/events/eventCompany', () => ({ saveTransport: jest.fn() }));

const OFFER: TransportRow = {
  event_id: 'ride',
  profile_id: 'anna',
  mode: 'offer',
  bike_spaces: 3,
  passenger_spaces: 7,
  note: 'Из Озерков',
  updated_at: '2027-06-12T07:00:00Z',
};

const press = (label: string) => act(async () => fireEvent.press(screen.getByLabelText(label)));

test('keeps seats and words when the rider changes his mind, and after a failure', async () => {
  const onSaved = jest.fn();
  jest.mocked(saveTransport).mockRejectedValueOnce(new Error('account_changed'));
  render(<TransportForm eventId="ride" userId="anna" value={OFFER} onSaved={onSaved} />);
  await press('Ищу перевозку');
  await press('Могу взять');
  await press('Добавить пассажирское место');
  await press('Добавить пассажирское место'); // there is room for eight
  await press('Сохранить транспорт');
  expect(screen.getByText(/^Не удалось сохранить. Участие сохраняется/)).toBeOnTheScreen();
  expect(onSaved).not.toHaveBeenCalled();

  await press('Сохранить транспорт');
  const saved = { ...OFFER, bike_spaces: 1, passenger_spaces: 8 };
  expect(saveTransport).toHaveBeenLastCalledWith('ride', saved, 'anna');
  expect(onSaved).toHaveBeenCalled();
});

test('takes everything back at once', async () => {
  render(<TransportForm eventId="ride" userId="anna" value={OFFER} onSaved={() => {}} />);
  await press('Убрать информацию о транспорте');
  const nothing = { mode: 'skip', bike_spaces: 0, passenger_spaces: 0, note: '' };
  expect(saveTransport).toHaveBeenLastCalledWith('ride', nothing, 'anna');
});
