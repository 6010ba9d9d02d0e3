import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { OverlayModal } from '@/components/ui/OverlayModal';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setGeoAudience, useGeoBroadcast, type GeoAudience } from '@/lib/recording/geoBroadcast';
import { resetDevice } from '@/test/device';

import { GeoVisibility } from './GeoVisibility';
import { GeoVisibilityPrompt } from './GeoVisibilityPrompt';

// The server and GPS are tried with the broadcast itself; here they answer when the test wants it.
jest.mock('@/lib/recording/geoBroadcast', () => ({
  ...jest.requireActual<object>('@/lib/recording/geoBroadcast'),
  setGeoAudience: jest.fn(),
}));

const RIDER = 'a0000000-0000-4000-8000-000000000001';

/** The changes that are still on their way, each with its end. */
const running = new Map<GeoAudience, (failure?: Error) => void>();
beforeEach(() => {
  resetDevice();
  running.clear();
  useGeoBroadcast.setState({ audience: 'off', expiresAt: null, pendingOff: false });
  setSocialAuthIdentity(RIDER);
  jest.mocked(setGeoAudience).mockImplementation(
    (audience) =>
      new Promise((resolve, reject) => {
        running.set(audience, (failure) => (failure ? reject(failure) : resolve()));
      }),
  );
});

const end = (audience: GeoAudience, failure?: Error) =>
  act(async () => running.get(audience)?.(failure));
const option = (name: RegExp) => screen.getByRole('radio', { name });

it('lets a rider hide while a wider choice is on its way', async () => {
  render(<GeoVisibility />);
  fireEvent.press(option(/^Друзьям/));
  fireEvent.press(option(/^Всем райдерам/));
  fireEvent.press(option(/^Никому/));
  expect([...running.keys()]).toEqual(['friends', 'off']);
  await end('friends', new Error('overtaken'));
  expect(screen.queryByText(/^Не удалось изменить видимость/)).toBeNull();
  await end('off', new Error('technical'));
  screen.getByText(/^Не удалось изменить видимость/);
});

it('asks once, and stays open when the phone refuses its position', async () => {
  const { unmount } = render(<GeoVisibilityPrompt owner={RIDER} active />);
  fireEvent.press(await screen.findByRole('button', { name: 'Всем райдерам' }));
  await act(async () => {});
  await end('everyone');
  await screen.findByText(/^Позиция остаётся скрытой/);
  unmount();
  render(<GeoVisibilityPrompt owner={RIDER} active />);
  await act(async () => {});
  expect(screen.queryByText('Покажи себя на карте')).toBeNull();
});

it('asks no guest', async () => {
  render(<GeoVisibilityPrompt owner={null} active />);
  await act(async () => {});
  expect(screen.queryByText('Покажи себя на карте')).toBeNull();
});

it('waits until the sheet that is open has closed', async () => {
  const map = (isListOpen: boolean) => (
    <>
      <OverlayModal label="В этой области" visible={isListOpen} onRequestClose={() => {}}>
        <Text>В этой области</Text>
      </OverlayModal>
      <GeoVisibilityPrompt owner={RIDER} active />
    </>
  );
  render(map(true));
  await act(async () => {});
  expect(screen.queryByText('Покажи себя на карте')).toBeNull();
  screen.rerender(map(false));
  await screen.findByText('Покажи себя на карте');
});
