import { act, render } from '@testing-library/react-native';

import { layOutMap } from '@/test/maps';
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
