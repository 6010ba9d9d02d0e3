/*
 * Renders MapAppearance inside MapView and checks which native elements come out for each style.
 * The helper reduces the tree to three lists, and the tests compare them with what a style key or
 * an address should give.
 */
import { act, render } from '@testing-library/react-native';

import { UNEXPLORED_WORLD } from '@/lib/exploration/explorationMask';
import { STYLE_URLS, type MapStyleKey } from '@/lib/map/mapStyles';
import { layOutMap } from '@/test/maps';

import { MapAppearance } from './MapAppearance';
import { MapView } from './MapView';

const BORDERS = ['admin-0-boundary-bg', 'admin-0-boundary', 'admin-0-boundary-disputed'];

async function show(appearance: React.ReactNode) {
  // The map has to be rendered before it is laid out, and the empty act lets pending updates
  // finish before the tree is read.
  render(<MapView styleURL="mapbox://styles/any">{appearance}</MapView>);
  const map = layOutMap();
  await act(async () => {});
  const ofType = (type: string) => map.findAllByType(type as never).map(({ props }) => props);
  return {
    hidden: ofType('RNMBXLineLayer').map(({ id }) => id),
    imports: ofType('RNMBXStyleImport').map(({ id, config }) => ({ id, config })),
    fog: ofType('RNMBXShapeSource').map(({ shape }) => JSON.parse(shape)),
  };
}

// A row names only what its style adds; a list it leaves out must be empty, so "satellite" expects
// no overrides at all.
test.each<[MapStyleKey, Partial<Awaited<ReturnType<typeof show>>>]>([
  ['offroad', { hidden: BORDERS }],
  ['streets', { hidden: BORDERS }],
  ['satellite', {}],
  ['3d', { imports: [{ id: 'basemap', config: { showAdminBoundaries: false } }] }],
  ['exploration', { hidden: BORDERS, fog: [UNEXPLORED_WORLD] }],
])('the look of "%s"', async (mapStyle, expected) => {
  const nothing = { hidden: [], imports: [], fog: [] };
  expect(await show(<MapAppearance mapStyle={mapStyle} />)).toEqual({ ...nothing, ...expected });
});

test('an address that two styles share is the one without fog', async () => {
  expect(await show(<MapAppearance styleURL={STYLE_URLS.exploration} />)).toMatchObject({
    hidden: BORDERS,
    fog: [],
  });
  // An unknown address must leave the borders alone.
  const unknown = await show(<MapAppearance styleURL="mapbox://styles/unknown" />);
  expect(unknown.hidden).toEqual([]);
});
