/*
 * Renders both placements of the bar together and checks on which routes one shows, what it says
 * and where it leads. The router is mocked: its hooks read two variables that `go` sets before it
 * renders again, so a test changes screens without real navigation. The ride and the account go
 * through the app's own stores, which are filled anew before each test.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router } from 'expo-router';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { resetDevice } from '@/test/device';

import { leaveActiveRide } from './leaveActiveRide';
import { RecordingWidget } from './RecordingWidget';

/**
 * Jest lifts the mock factory above the imports and lets it refer to outer variables when their
 * names begin with `mock`. The hooks read them at call time, so a later assignment counts.
 */
let mockPath: string;
let mockSegments: string[];
jest.mock('expo-router', () => ({
  router: { navigate: jest.fn(), dismissTo: jest.fn() },
  usePathname: () => mockPath,
  useSegments: () => mockSegments,
}));

/**
 * With both mounted, a count of 1 also proves that the other placement stayed hidden.
 */
const bothBars = () => (
  <>
    <RecordingWidget />
    <RecordingWidget placement="tabs" />
  </>
);
const go = (path: string, ...segments: string[]) => {
  mockPath = path;
  mockSegments = segments;
  screen.rerender(bothBars());
};
const bars = () => screen.queryAllByRole('button', { name: 'Вернуться к заезду' });

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity('anna');
  // 59 seconds is the last value that still floors to 0 minutes; one second more must give 1. The
  // 1234 metres must read as 1.23 km.
  useSessionStore.setState({
    isRecording: true,
    isPaused: false,
    recoveryStatus: null,
    ownerId: 'anna',
    elapsed: 59,
    distance: 1234,
  });
  mockPath = '/recording/active';
  mockSegments = ['recording', 'active'];
  render(bothBars());
});

test('leads back to the ride from any other screen, with the figures of now', () => {
  go('/events', '(tabs)', 'events');
  expect(bars()).toHaveLength(1);
  screen.getByText('0 мин');
  screen.getByText('1.23 км');
  act(() => useSessionStore.setState({ elapsed: 60 }));
  screen.getByText('1 мин');
  act(() => useSessionStore.setState({ isPaused: true, recoveryStatus: 'interrupted' }));
  screen.getByText('Запись не возобновилась');
  fireEvent.press(bars()[0]!);
  expect(router.navigate).toHaveBeenCalledWith('/recording/active');
});

test.each([
  [1, '/rider/7', ['rider', '[id]']],
  [0, '/go', ['(tabs)', 'go']],
  [0, '/recording/active', ['recording', 'active']],
  [0, '/recording/invitation/5', ['recording', 'invitation', '[id]']],
  [0, '/login', ['(auth)', 'login']],
])('shows %d bars on %s', (count, path, segments) => {
  go(path, ...segments);
  expect(bars()).toHaveLength(count);
});

test("shows nothing of another account's ride", () => {
  act(() => useSessionStore.setState({ ownerId: 'boris' }));
  go('/events', '(tabs)', 'events');
  expect(bars()).toHaveLength(0);
});

test('the way back from the ride leads to the last screen before it', () => {
  // This account has visited no screen but the ride, so the way back falls to the events tab.
  // Later `/map` is remembered, and neither `/go` nor the ride itself replaces it.
  act(() => setSocialAuthIdentity('vera'));
  leaveActiveRide();
  expect(router.dismissTo).toHaveBeenLastCalledWith('/(tabs)/events');
  go('/map', '(tabs)', 'map');
  go('/go', '(tabs)', 'go');
  go('/recording/active', 'recording', 'active');
  leaveActiveRide();
  expect(router.dismissTo).toHaveBeenLastCalledWith('/map');
});
