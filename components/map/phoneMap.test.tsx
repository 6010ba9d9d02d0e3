import { act, render } from '@testing-library/react-native';
import { createRef } from 'react';
import { PixelRatio } from 'react-native';

import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';
import { resetDevice } from '@/test/device';
import { layOutMap } from '@/test/maps';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { Camera } from './Camera';
import { GrowingLine } from './GrowingLine';
import { LineLayer } from './LineLayer';
import { MapView } from './MapView';
import type { CameraRef, MapState, Shape } from './mapProps';
import { ShapeSource } from './ShapeSource';

beforeEach(resetDevice);

const RIDE: Shape = { type: 'Point', coordinates: [37, 55] };

/** A layer in a component of its own, as screens have them. */
function RideLine() {
  return <LineLayer id="ride-line" style={{ lineColor: '#FF4500' }} />;
}

test('a layer finds its source at any depth', () => {
  render(
    <MapView styleURL="mapbox://styles/any">
      <ShapeSource id="ride" shape={RIDE}>
        <>
          <RideLine />
        </>
      </ShapeSource>
    </MapView>,
  );
  const line = layOutMap().findByType('RNMBXLineLayer' as never);
  expect(line.props).toMatchObject({ id: 'ride-line', sourceID: 'ride' });
});

test('a finger is as wide on a sharp screen as on any other', () => {
  render(
    <MapView styleURL="mapbox://styles/any">
      <ShapeSource id="ride" shape={RIDE} hitbox={{ width: 44, height: 30 }} onPress={jest.fn()} />
    </MapView>,
  );
  const source = layOutMap().findByType('RNMBXShapeSource' as never);
  const pixels = PixelRatio.get();
  expect(pixels).toBeGreaterThan(1);
  expect(source.props.hitbox).toEqual({ width: 44 * pixels, height: 30 * pixels });
});

test('hands the camera over as the map reports it', () => {
  const onMapIdle = jest.fn();
  render(<MapView styleURL="mapbox://styles/any" onMapIdle={onMapIdle} />);
  const state: MapState = {
    properties: {
      center: [37, 55],
      bounds: { ne: [38, 56], sw: [36, 54] },
      zoom: 9,
      heading: 0,
      pitch: 0,
    },
    gestures: { isGestureActive: false },
  };
  const map = layOutMap();
  act(() => {
    map.props.onMapChange({ nativeEvent: { type: 'MapIdle', payload: state } });
  });
  expect(onMapIdle).toHaveBeenCalledWith(state);
});

test('tells of a style that does not come, which the SDK keeps to itself', async () => {
  const onMapLoadingError = jest.fn();
  const map = (styleURL: string) => (
    <MapView styleURL={styleURL} onMapLoadingError={onMapLoadingError} />
  );
  const { rerender } = render(map('mapbox://styles/stored'));
  const view = layOutMap();
  await act(async () => {});
  act(() => {
    view.props.onMapChange({ nativeEvent: { type: 'DidFinishLoadingStyle' } });
  });
  passTime(60_000);
  expect(onMapLoadingError).not.toHaveBeenCalled();

  setNetwork('offline');
  rerender(map('mapbox://styles/new'));
  await act(async () => {});
  passTime(5_000);
  expect(onMapLoadingError).toHaveBeenCalledTimes(1);
});

test('opens on an area before the SDK could fit it in', () => {
  const side = { paddingTop: 0, paddingBottom: 0, paddingLeft: 64, paddingRight: 64 };
  const bounds = { ne: [22.5, 0.001], sw: [-22.5, -0.001] } satisfies MapBounds;
  render(
    <MapView styleURL="mapbox://styles/any">
      <Camera defaultSettings={{ bounds, padding: side }} />
    </MapView>,
  );
  const native = layOutMap(256, 512).findByType('RNMBXCamera' as never);
  expect(native.props.defaultStop).toMatchObject({ zoom: expect.closeTo(1), paddingLeft: 64 });
  expect(native.props.defaultStop).not.toHaveProperty('bounds');
});

test('a new padding waits until the camera has landed', () => {
  const camera = createRef<CameraRef>();
  const map = (side: number) => {
    const padding = { paddingTop: 0, paddingBottom: 0, paddingLeft: side, paddingRight: side };
    return (
      <MapView styleURL="mapbox://styles/any">
        <Camera ref={camera} padding={padding} />
      </MapView>
    );
  };
  const { rerender } = render(map(10));
  const native = layOutMap().findByType('RNMBXCamera' as never);
  camera.current?.setCamera({ centerCoordinate: [37, 55], animationDuration: 650 });
  rerender(map(20));
  act(() => passTime(600));
  expect(native.props.stop).toMatchObject({ paddingLeft: 10 });
  act(() => passTime(50));
  expect(native.props.stop).toMatchObject({ paddingLeft: 20 });
});

test('a growing line turns only its end into text again', () => {
  const rule = { coordinateOf: (point: Coordinate) => point, isGap: () => false };
  const points = Array.from({ length: 600 }, (_, index): Coordinate => [37 + index / 1000, 55]);
  const map = (length: number) => (
    <MapView styleURL="mapbox://styles/any">
      <GrowingLine id="ride" points={points.slice(0, length)} rule={rule} style={STYLE} />
    </MapView>
  );
  const { rerender } = render(map(599));
  layOutMap();
  const stringify = jest.spyOn(JSON, 'stringify');
  rerender(map(600));
  const texts = stringify.mock.results.map(({ value }) => String(value));
  stringify.mockRestore();
  const lines = texts.filter((text) => text.includes('MultiLineString'));
  expect(lines).toEqual([expect.stringContaining('37.599')]);
});

const STYLE = { lineWidth: 4 };
