import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { appUpdates } from '@/lib/release/appUpdates';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { passTime } from '@/test/platform/clock';
import { setRelease } from '@/test/platform/release';

import { UpdateDialog } from './UpdateDialog';

const DAY_MS = 86_400_000;
const TITLE = 'Доступно обновление';

const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 300)));
const press = async (name: string) => {
  fireEvent.press(screen.getByRole('button', { name }));
  await settle();
};

async function showRelease(): Promise<void> {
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
  await settle();
}

beforeEach(async () => {
  setRelease({ installation: null });
  render(<UpdateDialog />);
  await settle();
  await showRelease();
});

test('waits for the end of a ride, and for a day when it is put off', async () => {
  expect(screen.getByText('VELQ · Версия 1.1.0')).toBeTruthy();
  act(() => useSessionStore.setState({ isRecording: true }));
  await settle();
  expect(screen.queryByText(TITLE)).toBeNull();
  act(() => useSessionStore.setState({ isRecording: false }));
  await settle();
  await press('Позже');
  expect(screen.queryByText(TITLE)).toBeNull();
  act(() => passTime(DAY_MS));
  await showRelease();
  expect(screen.getByText(TITLE)).toBeTruthy();
});
