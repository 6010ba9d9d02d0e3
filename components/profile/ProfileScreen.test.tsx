/*
 * Renders the whole profile page against the local database with a network that fails, and mocks
 * only the router, focus and the exploration count. The first test goes through the states without
 * a matching account; the second records four rides, deletes one and watches the list follow. Both
 * set the auth store and the identity themselves, as the page opens only when the two agree.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { useFocusEffect } from 'expo-router';
import { useEffect } from 'react';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { getLocalSession } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { finishedRide } from '@/test/rides';

import { ProfileScreen } from './ProfileScreen';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');
jest.mock('expo-router', () => ({
  router: { push: jest.fn() },
  // Returns the one shared router, so the push that a component calls is the same mock that the
  // last assertion inspects.
  useRouter: () => jest.requireMock('expo-router').router,
  useFocusEffect: jest.fn(),
}));
// The page counts as focused throughout, as no navigator is mounted here.
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

/**
 * The accessibility hint by which the ride rows are found and counted.
 */
const RIDES = 'Открыть результат поездки';

beforeEach(() => {
  // Without a navigator nothing gains focus, so the focus effect runs as an ordinary one: after
  // mounting and whenever its callback changes.
  jest.mocked(useFocusEffect).mockImplementation((effect) => useEffect(effect, [effect]));
  // Rejects as fetch does when offline, so whatever appears must come from the phone.
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  for (const level of ['warn', 'error'] as const) {
    jest.spyOn(console, level).mockImplementation(() => {});
  }
});

// The first text needs an identity that is still undefined. Then profile and identity get two
// different UUIDs, so the name in the store must not open the page.
it('waits for the account, and shows no other one', () => {
  const { rerender } = render(<ProfileScreen />);
  screen.getByText('Восстанавливаем профиль…');
  useAuthStore.setState({ profile: { id: randomUuid(), name: 'Борис' } as Profile });
  setSocialAuthIdentity(randomUuid());
  rerender(<ProfileScreen />);
  screen.getByText('Войдите в аккаунт, чтобы открыть профиль');
});

// Three of the four rides fit, so 4, 3 and 2 May show and 1 May doesn't. Deleting the newest must
// move 1 May up into the free place without a new render call.
it('shows the newest rides of the phone without a network, also after a deletion', async () => {
  const id = randomUuid();
  useAuthStore.setState({
    userId: id,
    phoneVerified: true,
    profile: { id, name: 'Анна', city: null, xp: 0 } as Profile,
    // It would go on trying after the test.
    fetchProfile: async () => {},
  });
  setSocialAuthIdentity(id);
  const rides: string[] = [];
  // Month 4 is May, as Date counts months from 0. The hour is local, so the day in the text is the
  // same in every time zone.
  for (let day = 1; day <= 4; day += 1) {
    rides.push(await finishedRide(id, [], { startedAt: new Date(2026, 4, day, 10).toISOString() }));
  }
  render(<ProfileScreen />);
  screen.getByText('Город не указан');
  await screen.findByText(/^4 мая/);
  expect(screen.getAllByHintText(RIDES)).toHaveLength(3);
  expect(screen.queryByText(/^1 мая/)).toBeNull();

  // Index 3 holds the ride of 4 May, since the loop pushes them in order of date.
  await deletePersonalSession((await getLocalSession(rides[3]!))!);
  await screen.findByText(/^1 мая/);
  expect(screen.queryByText(/^4 мая/)).toBeNull();
  fireEvent.press(screen.getByLabelText('Настройки'));
  expect(jest.requireMock('expo-router').router.push).toHaveBeenCalledWith('/settings');
});
