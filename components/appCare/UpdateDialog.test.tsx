/*
 * Follows the dialog through a ride and a postponement, with the real update store, a substituted
 * installation and a clock moved by hand. Each test starts with a release already on offer.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { appUpdates } from '@/lib/release/appUpdates';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { passTime } from '@/test/platform/clock';
import { setRelease } from '@/test/platform/release';

import { UpdateDialog } from './UpdateDialog';

/**
 * 24 × 60 × 60 × 1000 milliseconds.
 */
const DAY_MS = 86_400_000;
const TITLE = 'Доступно обновление';

const appears = () => screen.findByText(TITLE);
/**
 * Uses the query that returns null for a missing text, as the other kinds throw, and repeats it
 * until the dialog has gone.
 */
const vanishes = () => waitFor(() => expect(screen.queryByText(TITLE)).toBeNull());

/**
 * Writes the state straight into the store, so the offer doesn't depend on any check finding a
 * release.
 */
function showRelease(): void {
  act(() =>
    appUpdates.store.setState({
      status: 'available',
      installation: { platform: 'android', version: '1.0.0', build: '1', channel: 'rustore' },
      release: {
        channel: 'rustore',
        version: '1.1.0',
        build: '2',
        url: 'https://www.rustore.ru/catalog/app/com.velq.app',
        enabled: true,
        expires_at: null,
        revision: 1,
      },
    }),
  );
}

// The offer is set only after the awaited check, so that the result of that check can't replace
// it.
beforeEach(async () => {
  setRelease({ installation: null });
  render(<UpdateDialog />);
  await act(() => appUpdates.check());
  showRelease();
});

test('waits for the end of a ride, and for a day when it is put off', async () => {
  await appears();
  expect(screen.getByText('VELQ · Версия 1.1.0')).toBeTruthy();
  act(() => useSessionStore.setState({ isRecording: true }));
  await vanishes();
  act(() => useSessionStore.setState({ isRecording: false }));
  await appears();
  fireEvent.press(screen.getByRole('button', { name: 'Позже' }));
  await vanishes();
  act(() => passTime(DAY_MS));
  showRelease();
  await appears();
});
