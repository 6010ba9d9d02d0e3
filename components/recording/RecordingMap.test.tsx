/*
 * Tests the ride map through what a rider sees and what the camera is told. Camera and MapView are
 * mocked: they keep their latest props, so a test can call the map's callbacks itself and read the
 * camera moves from mockMoves. Clock, network, location and the group store are set by hand. Views
 * are remembered per account, which is why every test signs in as somebody new.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import type { CameraProps, CameraRef, MapViewProps } from '@/components/map/mapProps';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';
import { useRecordingGroup, type RecordingGroup } from '@/lib/recording/groups';
import { useRecordingMapFocus } from '@/lib/recording/mapFocus';
import { resetDevice } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { locationPermission, setLocation } from '@/test/platform/location';
import { setNetwork } from '@/test/platform/network';
import { pointAt } from '@/test/trackPoints';

import { RecordingMap } from './RecordingMap';

/**
 * Read at each render, so a test can change it and render again. Jest lifts mock factories above
 * the imports and lets them use outer variables only if their names begin with "mock".
 */
let mockIsFocused = true;
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => mockIsFocused }));

/**
 * Collects the setCamera calls. The mocked fitBounds does nothing, so only moves made through
 * setCamera can be checked.
 */
const mockMoves = jest.fn<void, Parameters<CameraRef['setCamera']>>();
let mockCamera: CameraProps;
jest.mock('@/components/map/Camera', () => ({
  Camera(props: CameraProps) {
    mockCamera = props;
    // Required inside the factory, which may not refer to the file's own imports.
    const { useImperativeHandle } = jest.requireActual<typeof import('react')>('react');
    useImperativeHandle(props.ref, () => ({ setCamera: mockMoves, fitBounds: () => {} }));
    return null;
  },
}));

/**
 * The latest props of the map; tests call its events as the native view would.
 */
let mockMap: MapViewProps;
jest.mock('@/components/map/MapView', () => ({
  MapView(props: MapViewProps) {
    mockMap = props;
    return props.children;
  },
}));

/**
 * The last point has a bearing of 90, which the first test expects back as the camera's heading.
 */
const RIDE = [pointAt(0), pointAt(1, 10, { bearing: 90 })];
/**
 * Longitude comes first, as in all map coordinates here.
 */
const END = [RIDE[1]!.lng, RIDE[1]!.lat];
/**
 * Boris shares a position but has no time of measurement; tests that need one give it to him. Vera
 * shares nothing, yet her SOS carries coordinates of its own.
 */
const GROUP: RecordingGroup = {
  id: 'g',
  ownerId: 'boris',
  title: '',
  members: [
    { id: 'boris', name: 'Борис', sharing: true, lat: 55, lng: 38, measuredAt: null },
    { id: 'vera', name: 'Вера', sharing: false },
  ],
  incidents: [{ id: 's', authorId: 'vera', responders: [], lat: 54, lng: 39 }],
};

const control = (name: string) => screen.getByRole('button', { name });
/**
 * The async act also waits for promises begun by the handler, such as the question for location
 * permission.
 */
const press = (name: string) => act(async () => void fireEvent.press(control(name)));
/**
 * The locate button is marked as selected while the camera follows.
 */
const isFollowing = () => control('К моей позиции').props.accessibilityState.selected;

/** The map comes to rest, or a finger moves it. */
const rest = () => act(() => mockMap.onMapIdle?.(stateAt(17.5, false)));
const drag = (zoom: number) => act(() => mockMap.onCameraChanged?.(stateAt(zoom, true)));

/**
 * The centre stays at [38, 55] and only zoom and gesture vary; the test of reopening expects this
 * centre back.
 */
function stateAt(zoom: number, isGestureActive: boolean) {
  const bounds = { ne: [0, 0], sw: [0, 0] } satisfies MapBounds;
  const center = [38, 55] satisfies Coordinate;
  return {
    properties: { center, bounds, zoom, heading: 0, pitch: 0 },
    gestures: { isGestureActive },
  };
}

/**
 * Raised before each test: the first gets anna1, the second anna2, and none finds a view left by
 * another.
 */
let account = 0;
beforeEach(() => {
  resetDevice();
  mockMoves.mockClear();
  // What an account has seen is remembered until the app ends.
  account += 1;
  setSocialAuthIdentity(`anna${account}`);
  useRecordingGroup.setState({ group: null });
});

/**
 * Renders and then lets pending promises settle, so that a test begins with their answers in
 * place.
 */
async function show(props: Partial<Parameters<typeof RecordingMap>[0]> = {}) {
  const view = render(<RecordingMap points={RIDE} recordingId="ride" {...props} />);
  await act(async () => {});
  return view;
}

test('goes with the ride until the rider moves the map, and comes back when asked', async () => {
  const view = await show();
  // The camera stays still until the map has first come to rest.
  expect(mockMoves).not.toHaveBeenCalled();
  rest();
  const following = { centerCoordinate: END, heading: 90, zoomLevel: 17.5, pitch: 45 };
  expect(mockMoves).toHaveBeenLastCalledWith(expect.objectContaining(following));

  // A gesture ends the following, so the third point below must not move the camera.
  drag(15);
  expect(isFollowing()).toBe(false);
  mockMoves.mockClear();
  view.rerender(<RecordingMap points={[...RIDE, pointAt(2)]} recordingId="ride" />);
  expect(mockMoves).not.toHaveBeenCalled();

  // Coming back restores the riding zoom of 17.5, not the 15 that the drag left.
  await press('К моей позиции');
  expect(isFollowing()).toBe(true);
  expect(mockMoves).toHaveBeenLastCalledWith(expect.objectContaining({ zoomLevel: 17.5 }));
});

test('goes with the ride before the last tile has come', async () => {
  await show();
  act(() => mockMap.onDidFinishLoadingStyle?.());
  expect(mockMoves).not.toHaveBeenCalled();
  // No idle event has come here; three seconds after the style the following starts without it.
  act(() => passTime(3000));
  expect(mockMoves).toHaveBeenLastCalledWith(expect.objectContaining({ centerCoordinate: END }));
});

test('opens again as the rider left it', async () => {
  const view = await show();
  rest();
  // One gesture both stops the following and leaves a view to remember; the next mount must begin
  // with zoom 12 and not follow.
  drag(12);
  view.unmount();
  await show();
  expect(isFollowing()).toBe(false);
  expect(mockCamera.defaultSettings).toMatchObject({ centerCoordinate: [38, 55], zoomLevel: 12 });
});

test('without a ride it follows the device, as far as the rider allows', async () => {
  const denied = locationPermission('denied');
  // Permission is missing and the question will be refused too, so the press ends in the message.
  setLocation({ foreground: denied, answers: { foreground: denied, background: denied } });
  await show({ points: [], recordingId: null });
  expect(mockCamera.followUserLocation).toBe(false);
  await press('К моей позиции');
  screen.getByText('Разрешите доступ к геопозиции в настройках телефона. ×');

  const granted = locationPermission('granted');
  // Now the question is answered with consent, and the same press starts the following.
  setLocation({ answers: { foreground: granted, background: granted } });
  await press('К моей позиции');
  expect(mockCamera).toMatchObject({ followUserLocation: true, followZoomLevel: 17.5 });
});

test('measures no positions below another screen', async () => {
  // RecordingMap is memoised, so the inset differs between the two renders; with equal props the
  // second could be skipped and the lost focus never read.
  const map = (bottomInset: number) => <RecordingMap points={[]} bottomInset={bottomInset} />;
  const { rerender } = render(map(0));
  await act(async () => {});
  expect(mockCamera.followUserLocation).toBe(true);
  mockIsFocused = false;
  rerender(map(1));
  // Put back before the check, so that a failure here doesn't spill into later tests.
  mockIsFocused = true;
  expect(mockCamera.followUserLocation).toBe(false);
});

test('a chosen style is taken along to the next map', async () => {
  const view = await show({ points: [], recordingId: null });
  await press('Настройки карты');
  fireEvent.press(screen.getByRole('radio', { name: 'Вид карты: Рельеф' }));
  expect(screen.queryByText('Вид карты')).toBeNull();
  view.unmount();
  await show();
  rest();
  // The first test expects a pitch of 45; the 0 here shows that the style chosen on the earlier
  // map still holds.
  expect(mockMoves).toHaveBeenLastCalledWith(expect.objectContaining({ pitch: 0 }));
});

test('shows the group, and whom its screens ask for', async () => {
  // Measured 20 seconds ago, Boris still counts as fresh; 15 seconds later, at 35, he is marked as
  // old.
  const boris = { ...GROUP.members[0]!, measuredAt: new Date(wallTime() - 20_000).toISOString() };
  useRecordingGroup.setState({ group: { ...GROUP, members: [boris, GROUP.members[1]!] } });
  await show();
  screen.getByText('Борис');
  act(() => passTime(15_000));
  screen.getByText('Борис · давно');
  const ask = (kind: 'member' | 'sos', id: string) =>
    act(() => useRecordingMapFocus.getState().focus({ groupId: 'g', kind, id }));

  // His old position can still be looked at, with a closer look at zoom 16.
  ask('member', 'boris');
  expect(mockMoves).toHaveBeenLastCalledWith(
    expect.objectContaining({ centerCoordinate: [38, 55], zoomLevel: 16 }),
  );
  screen.getByRole('button', { name: 'Показать на карте: Борис' });
  // Vera shares no position, so a message comes instead of a move; her SOS below can be shown all
  // the same.
  ask('member', 'vera');
  screen.getByText('Позиция участника скрыта или устарела. ×');
  ask('sos', 's');
  screen.getByText('SOS · Вера ×');
  expect(useRecordingMapFocus.getState().request).toBeNull();

  // Boris at [38, 55] and the SOS at [39, 54] span the corners expected here; the ride's own last
  // point lies within them.
  await press('Все участники и SOS на карте');
  expect(mockMoves).toHaveBeenLastCalledWith(
    expect.objectContaining({ bounds: { ne: [39, 55], sw: [38, 54] } }),
  );

  // The call is being shown when it vanishes from the group, so its label must give way to the
  // message.
  ask('sos', 's');
  act(() => useRecordingGroup.setState({ group: { ...GROUP, incidents: [] } }));
  screen.getByText('SOS завершён или координаты недоступны. ×');
});

test('whom a rider picks out stays in sight for five seconds, also after a look around', async () => {
  const boris = { ...GROUP.members[0]!, measuredAt: new Date(wallTime()).toISOString() };
  useRecordingGroup.setState({ group: { ...GROUP, members: [boris] } });
  // Built anew at each call, so the fix carries the current time and the map sees a rider who
  // keeps riding.
  const riding = () => (
    <RecordingMap
      autoFollow
      points={RIDE}
      recordingId="ride"
      motionPoint={{ ...pointAt(0, 10), timestamp: wallTime() }}
    />
  );
  const view = render(riding());
  // Goes second by second, because a single long jump would bring only one new fix.
  const rideFor = (seconds: number) => {
    for (let second = 0; second < seconds; second += 1) {
      act(() => passTime(1000));
      view.rerender(riding());
    }
  };
  await act(async () => {});
  rest();
  drag(15);
  // Four seconds after the drag the focus request starts the wait again, so after four more the
  // camera still stays away. The overview starts it once more: four seconds are too few, six are
  // enough.
  rideFor(4);
  act(() => useRecordingMapFocus.getState().focus({ groupId: 'g', kind: 'member', id: 'boris' }));
  rideFor(4);
  expect(isFollowing()).toBe(false);
  await press('Все участники и SOS на карте');
  rideFor(4);
  expect(isFollowing()).toBe(false);
  rideFor(2);
  expect(isFollowing()).toBe(true);
});

test('without a map the ride is still drawn, and the map comes with the network', async () => {
  await show();
  act(() => mockMap.onMapLoadingError?.());
  // The sketch is drawn only when the size of the view is known, and no layout happens by itself
  // in a test.
  fireEvent(screen.root.children[0] as never, 'layout', {
    nativeEvent: { layout: { width: 390, height: 844 } },
  });
  screen.getByLabelText('Трек заезда');
  screen.getByText('Карта не загрузилась');
  // Going offline first makes the return of the network a real change; once the style has loaded,
  // both note and sketch must be gone.
  act(() => {
    setNetwork('offline');
    setNetwork('online');
  });
  act(() => mockMap.onDidFinishLoadingStyle?.());
  expect(screen.queryByText('Карта не загрузилась')).toBeNull();
  expect(screen.queryByLabelText('Трек заезда')).toBeNull();
});
