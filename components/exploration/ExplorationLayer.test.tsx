/*
 * Renders the layer inside a map, over a store filled with a test catalog and snapshot, and checks
 * what it draws and where a tap leads. The helper show mounts it and returns the shape sources,
 * along with a function that sends a tap to the cities' source in the form of a native event.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router } from 'expo-router';

import { MapView } from '@/components/map/MapView';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { ensureExploration } from '@/lib/exploration/exploration';
import { INITIAL_EXPLORATION, useExplorationStore } from '@/lib/exploration/explorationStore';
import { randomUuid } from '@/lib/platform/crypto';
import { CATALOG, SNAPSHOT } from '@/test/exploration';
import { layOutMap } from '@/test/maps';

import { ExplorationLayer } from './ExplorationLayer';

jest.mock('expo-router', () => ({ router: { push: jest.fn() } }));
// Replaced so that nothing is loaded over the state set below, and so that calls can be counted.
jest.mock('@/lib/exploration/exploration', () => ({ ensureExploration: jest.fn(async () => {}) }));

beforeEach(() => {
  jest.mocked(ensureExploration).mockClear();
  // One new id serves as both the signed-in identity and the owner of the stored state, so the
  // state belongs to the viewer.
  const owner = randomUuid();
  setSocialAuthIdentity(owner);
  useExplorationStore.setState({
    ...INITIAL_EXPLORATION,
    owner,
    catalog: CATALOG,
    snapshot: SNAPSHOT,
  });
});

function show(props: Parameters<typeof ExplorationLayer>[0]) {
  render(
    <MapView styleURL="mapbox://styles/any">
      <ExplorationLayer {...props} />
    </MapView>,
  );
  const sources = layOutMap().findAllByType('RNMBXShapeSource' as never);
  const tap = (properties: object) => {
    // Source names begin with the id given to the layer, 'exploration' by default, so the source
    // is found by its ending.
    const cities = sources.find(({ props: { id } }) => id.endsWith('-cities'))!;
    const payload = { features: [{ type: 'Feature', properties }], coordinates: {}, point: {} };
    return act(async () => cities.props.onMapboxShapeSourcePress({ nativeEvent: { payload } }));
  };
  return { sources, tap };
}

it('draws and asks for nothing while it is off', () => {
  expect(show({ showPlaces: false }).sources).toEqual([]);
  expect(ensureExploration).not.toHaveBeenCalled();
});

it('says what it knows of a tapped city, and leads to its passport', async () => {
  const { tap } = show({});
  await tap({ id: 'city:1', name: 'Коломна' });
  screen.getByText('Посещено · открыто 2% территории');
  fireEvent.press(screen.getByLabelText('Подробнее об исследовании: Коломна'));
  expect(router.push).toHaveBeenCalledWith({
    pathname: '/exploration',
    params: { placeId: 'city:1' },
  });
});

it('leaves a tapped place to the screen that wants it', async () => {
  const onPlacePress = jest.fn();
  await show({ onPlacePress }).tap({ id: 'city:1', name: 'Коломна' });
  expect(onPlacePress).toHaveBeenCalledWith('city:1');
  // With a handler given, the layer's own card isn't opened, so the city's name appears nowhere.
  expect(screen.queryByText('Коломна')).toBeNull();
});
