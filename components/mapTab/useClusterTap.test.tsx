import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { Feature } from 'geojson';

import { placeItems, resetMapFilters } from '@/lib/map/buildMapItems';
import { useMapStore } from '@/lib/map/mapStore';
import { placeWith } from '@/test/places';

import { useClusterTap } from './useClusterTap';

const items = placeItems(
  { places: ['a', 'b', 'c'].map((id) => placeWith({ id })) },
  resetMapFilters(),
);
const point = { type: 'Point' as const, coordinates: [37, 55] };
const marker = (key: string): Feature => ({
  type: 'Feature',
  geometry: point,
  properties: { key },
});
const cluster: Feature = { type: 'Feature', geometry: point, properties: { point_count: 2 } };

function open(zoomOfMap: number, expansionZoom: Promise<number>) {
  useMapStore.getState().setCurrentZoom(zoomOfMap);
  const setCamera = jest.fn();
  const source = {
    getClusterExpansionZoom: () => expansionZoom,
    getClusterLeaves: async () => ({
      type: 'FeatureCollection' as const,
      features: [marker('place:c'), marker('place:a')],
    }),
  };
  const props = {
    source: { current: source },
    camera: { current: { setCamera, fitBounds: jest.fn() } },
    items,
    focused: true,
    onSelect: jest.fn(),
    onList: jest.fn(),
    onFailure: jest.fn(),
  };
  const hook = renderHook(useClusterTap, { initialProps: props });
  const press = (...features: Feature[]) => act(async () => hook.result.current.press(features));
  const listed = () => hook.result.current.group?.map(({ id }) => id);
  return { ...hook, props, setCamera, press, listed };
}

it('zooms into a cluster that a closer look parts', async () => {
  const { press, setCamera, listed } = open(8, Promise.resolve(11));
  await press(cluster);
  expect(setCamera).toHaveBeenCalledWith(
    expect.objectContaining({ centerCoordinate: [37, 55], zoomLevel: 11 }),
  );
  expect(listed()).toBeUndefined();
});

it.each([
  ['the map is close already', 18, 19],
  ['no zoom parts it', 12, 21],
  ['it should have come apart by now', 12, 12],
])('lists what is in a cluster when %s', async (_when, zoom, expansionZoom) => {
  const { press, setCamera, listed } = open(zoom, Promise.resolve(expansionZoom));
  await press(cluster);
  await waitFor(() => expect(listed()).toEqual(['a', 'c']));
  expect(setCamera).not.toHaveBeenCalled();
});

it('selects a single marker and lists several under one finger', async () => {
  const { press, props, listed } = open(12, Promise.resolve(0));
  await press(marker('place:b'));
  expect(props.onSelect).toHaveBeenCalledWith(items[1]);
  await press(marker('place:c'), marker('place:b'));
  expect(listed()).toEqual(['b', 'c']);
});

it('drops the answer of a tap once the map shows something else', async () => {
  let answer = (_zoom: number) => {};
  const late = new Promise<number>((resolve) => (answer = resolve));
  const { press, props, rerender, setCamera } = open(8, late);
  await press(cluster);
  rerender({ ...props, items: items.slice(1) });
  await act(async () => answer(11));
  expect(setCamera).not.toHaveBeenCalled();
  expect(props.onFailure).not.toHaveBeenCalled();
});

it('says so when a cluster can not be opened', async () => {
  const { press, props } = open(8, Promise.reject(new Error('gone')));
  await press(cluster);
  expect(props.onFailure).toHaveBeenCalledWith(expect.stringContaining('Не удалось раскрыть'));
});
