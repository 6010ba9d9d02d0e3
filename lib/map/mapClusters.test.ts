/*
 * Checks how `clusterItemKeys` turns a cluster into item keys, against a source that slices a list
 * by limit and offset. The helpers fill in only what the reader looks at: a key for items and
 * leaves, a `point_count` for clusters. Through `answer` a test can alter a page or act while it
 * is being read.
 */
import type { Feature } from 'geojson';

import { clusterItemKeys } from './mapClusters';
import type { MapItem } from './mapItems';

const itemsOf = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ key: `place:${index}` }) as MapItem);

const leaf = (key: unknown): Feature => ({
  type: 'Feature',
  properties: { key },
  geometry: { type: 'Point', coordinates: [0, 0] },
});

const clusterOf = (count: unknown): Feature => ({
  ...leaf(undefined),
  properties: { point_count: count },
});

/** Answers from a list of leaves, as the map does. */
function sourceOf(keys: unknown[], answer = (features: Feature[]) => features) {
  return {
    getClusterLeaves: jest.fn(async (_: Feature, limit: number, offset: number) => ({
      type: 'FeatureCollection' as const,
      features: answer(keys.slice(offset, offset + limit).map(leaf)),
    })),
  };
}

const always = () => true;

test('reads a large group page by page, in order', async () => {
  const items = itemsOf(260);
  const keys = items.slice(0, 250).map(({ key }) => key);
  const source = sourceOf(keys);
  await expect(clusterItemKeys(source, clusterOf(250), items, always)).resolves.toEqual(keys);
  // Each call asks for the smaller of 100 and what is still missing, starting at the number of
  // keys read so far: 250 leaves take 100, 100 and 50.
  expect(source.getClusterLeaves.mock.calls.map(([, limit, offset]) => [limit, offset])).toEqual([
    [100, 0],
    [100, 100],
    [50, 200],
  ]);
});

// Three items can't make a group of 4, and the other values are no whole numbers from 1 up.
test.each([0, 2.5, 4, '3', undefined])('asks nothing about a group of %p', async (count) => {
  const source = sourceOf([]);
  await expect(clusterItemKeys(source, clusterOf(count), itemsOf(3), always)).rejects.toThrow(
    'Некорректная группа объектов',
  );
  expect(source.getClusterLeaves).not.toHaveBeenCalled();
});

// Two leaves are due. A key is struck off the known items once read, so a repeated `place:0` fails
// just like `place:9`, which was never among the three.
test.each([
  ['an empty page', sourceOf([]), 'Не удалось прочитать группу целиком'],
  [
    'a page too long',
    sourceOf(['place:0', 'place:1'], (page) => [...page, leaf('place:2')]),
    'Не удалось прочитать группу целиком',
  ],
  ['the same item twice', sourceOf(['place:0', 'place:0']), 'Состав группы изменился'],
  ['an item that is gone', sourceOf(['place:0', 'place:9']), 'Состав группы изменился'],
])('refuses %s', async (_, source, message) => {
  await expect(clusterItemKeys(source, clusterOf(2), itemsOf(3), always)).rejects.toThrow(message);
});

test('ends quietly when the rider has moved on while a page was read', async () => {
  let current = true;
  // No item has this key, so reading the page would throw; the check right after the wait comes
  // first and gives null.
  const source = sourceOf(['unknown'], (page) => {
    current = false;
    return page;
  });
  await expect(
    clusterItemKeys(source, clusterOf(1), itemsOf(1), () => current),
  ).resolves.toBeNull();
});
