/*
 * Tests the friend picker inside a small form that holds its value. The mocked connections are
 * twelve accepted friends and one pending request, and the form excludes the twelfth friend, so
 * eleven can be offered. The tests cover the stepwise list, the search, taking riders out, the
 * limit of a hundred and a retry after a failure.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { listConnections, type ConnectionRow } from '@/lib/social/connections';

import { RiderPicker, type PickedRider } from './RiderPicker';

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
jest.mock('@/lib/social/connections');

/**
 * The id and the name are the same string, so the excluded and picked riders can be given by name.
 */
const row = (name: string, status: ConnectionRow['status'] = 'accepted'): ConnectionRow => ({
  peer: name,
  name,
  status,
  incoming: false,
  avatar_url: null,
  city: null,
  start_number: null,
});

const FRIENDS = Array.from({ length: 12 }, (_, index) => `Друг ${index + 1}`);
/**
 * Picked already but not among the connections, so the picker has to show and remove this rider
 * from the value alone.
 */
const stranger: PickedRider = { id: 'Клубный', name: 'Клубный', avatar_url: null };

/**
 * The picker reports changes and leaves keeping them to its parent. Without this state a press
 * would change nothing on the screen.
 */
function Form({ picked = [] }: { picked?: PickedRider[] }) {
  const [value, setValue] = useState(picked);
  return <RiderPicker value={value} onChange={setValue} excludedIds={['Друг 12']} />;
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const candidates = () => screen.queryAllByRole('button', { name: /^Пригласить/ });

beforeEach(() => {
  // Going through null makes the identity change before each test, even where the one before left
  // anna signed in.
  setSocialAuthIdentity(null);
  setSocialAuthIdentity('anna');
  jest
    .mocked(listConnections)
    .mockResolvedValue([...FRIENDS.map((name) => row(name)), row('Чужой', 'pending')]);
});

it('offers friends step by step, and gives back who is taken out again', async () => {
  render(<Form picked={[stranger]} />);
  // Eleven friends to offer: five are shown and six are counted on the button. Inviting one leaves
  // ten, five shown and five more, and opening the rest shows all ten.
  await screen.findByText('Ещё друзья · 6');
  expect(candidates()).toHaveLength(5);
  press('Пригласить Друг 2');
  screen.getByText('Приглашённые · выбрано 2');
  press('Убрать Клубный');
  press('Ещё друзья · 5');
  expect(candidates()).toHaveLength(10);

  // Matches friends 1, 10 and 11, as 12 is excluded. The leading space and the small letter must
  // not matter.
  fireEvent.changeText(screen.getByLabelText('Поиск среди друзей'), ' друг 1');
  expect(candidates()).toHaveLength(3);
  // This connection is only pending, so it must not be found among the friends.
  fireEvent.changeText(screen.getByLabelText('Поиск среди друзей'), 'Чужой');
  screen.getByText('Среди друзей никого не найдено.');
});

it('adds nobody to a hundred, and lets them go', async () => {
  // The ids differ so that one rider can be taken out alone. At 100 the invitations are disabled,
  // and at 99 they work again.
  const crowd = Array.from({ length: 100 }, (_, index) => ({
    ...stranger,
    id: `${index}`,
    name: `Райдер ${index}`,
  }));
  render(<Form picked={crowd} />);
  await screen.findByText('Ещё друзья · 6');
  expect(candidates()[0]).toBeDisabled();
  press('Убрать Райдер 7');
  expect(candidates()[0]).toBeEnabled();
});

it('tries again after a failure', async () => {
  // Only the first call fails. The retry gets the list set up before each test, and the picked
  // rider can be removed even while the friends are missing.
  jest.mocked(listConnections).mockRejectedValueOnce(new Error('fetch failed'));
  render(<Form picked={[stranger]} />);
  await screen.findByText('Не удалось загрузить друзей.');
  screen.getByRole('button', { name: 'Убрать Клубный' });
  await act(async () => press('Повторить'));
  expect(candidates()).toHaveLength(5);
});
