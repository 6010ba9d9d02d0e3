/*
 * Drives the share editor through its button and checks what gets drawn and shared. The mocked map
 * draws nothing but hands its latest props to `map`, so a test plays the native side by calling
 * those callbacks itself. Each test begins with `open`; the card can be made only after
 * `settleMap`, and sent only after `loadPictures`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Image } from 'react-native-svg';

import type { MapViewProps } from '@/components/map/mapProps';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { LocalSession } from '@/lib/db/localSession';
import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { drawnSizes } from '@/test/platform/drawings';
import { sharedItems } from '@/test/platform/share';
import { ANNA, settle } from '@/test/recording';
import { pointAt } from '@/test/trackPoints';

import { ShareRideButton } from './ShareRideButton';

/** The live map, as the editor has set it up. */
let map: MapViewProps;
/**
 * Jest lets a mock factory reach outer variables only if their names begin with `mock`, so the
 * factory goes through this setter to fill `map`.
 */
const mockShowMap = (props: MapViewProps) => {
  map = props;
};
const mockSnapshot = 'data:image/png;base64,iVBORw0KGgoAAAA=';

jest.mock('@/components/map/MapView', () => ({
  MapView(props: MapViewProps) {
    mockShowMap(props);
    const { useImperativeHandle } = jest.requireActual<typeof import('react')>('react');
    // `makeCard` calls nothing but `takeSnap` on the live map, so the ref offers no more.
    useImperativeHandle(props.ref, () => ({ takeSnap: async () => mockSnapshot }));
    return null;
  },
}));

/**
 * Finished and owned by ANNA: without either, `ShareRideButton` renders nothing and `open` finds
 * no button to press.
 */
const RIDE: LocalSession = {
  id: 'ride',
  ownerId: ANNA,
  recordingContext: { kind: 'personal' },
  motorcycleId: null,
  type: 'enduro',
  startedAt: '2026-05-02T09:00:00.000Z',
  finishedAt: '2026-05-02T11:00:00.000Z',
  durationSec: 3600,
  distanceM: 12_345,
  maxSpeedKmh: 60,
  avgSpeedKmh: null,
  elevationGainM: null,
  synced: true,
};
const TRACK = [0, 20, 40, 60].map((second) => pointAt(second));

async function open(points = TRACK): Promise<void> {
  render(
    <ShareRideButton
      session={RIDE}
      points={points}
      ownerId={ANNA}
      riderName="Анна"
      speeds={{ average: 12, maximum: 60 }}
    />,
  );
  await press('Поделиться');
}

const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) =>
  act(async () => {
    fireEvent.press(button(name));
    await settle();
  });
/**
 * Looks `map` up when called, so it reaches the handlers of the latest render, also after a new
 * live map has replaced the first.
 */
const settleMap = () =>
  act(() => {
    map.onDidFinishRenderingFrameFully?.();
    map.onMapIdle?.({} as never);
  });
const loadPictures = () =>
  act(() => {
    // No picture really loads here, so each one is told by hand that it has. The query throws if
    // the card has no picture at all.
    for (const picture of screen.UNSAFE_getAllByType(Image)) picture.props.onLoad();
  });

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity(ANNA);
});

it('sends the map as the rider framed it, in full size', async () => {
  await open();
  expect(button('Создать карточку')).toBeDisabled();
  settleMap();
  // A camera move takes readiness back, so the button has to wait until the map has settled once
  // more.
  act(() => map.onCameraChanged?.({} as never));
  expect(button('Создать карточку')).toBeDisabled();
  settleMap();
  await press('Создать карточку');

  expect(button('Отправить')).toBeDisabled();
  loadPictures();
  await press('Отправить');
  // The size of the story format, which the editor starts with.
  expect(drawnSizes()).toEqual([{ width: 1080, height: 1920 }]);
  expect(sharedItems()).toHaveLength(1);

  await press('Изменить карточку');
  fireEvent.press(screen.getByRole('radio', { name: 'Пост · 4:5' }));
  expect(button('Создать карточку')).toBeDisabled();
});

it('proposes a place, and keeps what the rider typed', async () => {
  await open();
  const field = () => screen.getByLabelText('Место заезда');
  fireEvent.changeText(field(), 'Карьер');
  await act(async () => {
    // Passes after the typing, so that a proposal arriving late has its chance to overwrite the
    // text.
    passTime(12_000);
    await settle();
  });
  expect(field()).toHaveDisplayValue('Карьер');
  await press('Определить по маршруту');
  await act(settle);
  expect(field()).not.toHaveDisplayValue('Карьер');
});

it('says when the map does not come, and when there is no route', async () => {
  await open();
  // As long as `LOAD_LIMIT_MS`, so the editor's timer runs out just here.
  act(() => passTime(20_000));
  screen.getByText('Карта не загрузилась. Проверьте соединение и повторите попытку.');
  await press('Повторить загрузку карты');
  settleMap();
  expect(button('Создать карточку')).toBeEnabled();

  screen.unmount();
  await open([]);
  screen.getByText('Для карточки недостаточно GPS-данных заезда.');
  screen.getByText('Можно уточнить название или оставить поле пустым.');
  expect(button('Создать карточку')).toBeDisabled();
});

it('sends nothing when the account changes meanwhile', async () => {
  await open();
  settleMap();
  await press('Создать карточку');
  loadPictures();
  await act(async () => {
    fireEvent.press(button('Отправить'));
    // The account goes while the sending is under way: the card is still drawn once, but it must
    // not reach the share sheet.
    setSocialAuthIdentity(null);
    await settle();
  });
  expect(drawnSizes()).toHaveLength(1);
  expect(sharedItems()).toEqual([]);
});
