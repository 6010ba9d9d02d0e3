import { act, render } from '@testing-library/react-native';

import type { Coordinate } from '@/lib/geo/coordinate';
import { layOutMap } from '@/test/maps';

import { GrowingLine } from './GrowingLine';
import { LineLayer } from './LineLayer';
import { MapView } from './MapView';
import type { MapState, Shape } from './mapProps';
import { ShapeSource } from './ShapeSource';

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
  act(() => map.props.onMapChange({ nativeEvent: { type: 'MapIdle', payload: state } }));
  expect(onMapIdle).toHaveBeenCalledWith(state);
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
