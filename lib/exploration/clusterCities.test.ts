/*
 * Exercises the paged reading of a cluster against a fake source that serves slices of a fixed
 * list, covering page offsets, nameless leaves, abandonment and an empty result.
 */
import type { Feature } from 'geojson';

import { readClusterCities } from './clusterCities';

const cluster = { type: 'Feature', properties: {} } as Feature;
const leaf = (properties: object) => ({ ...cluster, properties });

function sourceOf(leaves: Feature[]) {
  return {
    getClusterLeaves: jest.fn(async (_cluster: Feature, limit: number, offset: number) => ({
      type: 'FeatureCollection' as const,
      features: leaves.slice(offset, offset + limit),
    })),
  };
}

it('reads a large group page by page, and leaves out what has no name', async () => {
  // Leaf 7 has an id but no name, so 250 leaves give 249 cities. The third page, from offset 200,
  // holds the last 50.
  const source = sourceOf(
    Array.from({ length: 250 }, (_, at) =>
      leaf(at === 7 ? { id: 'city:7' } : { id: `${at}`, name: `${at}` }),
    ),
  );
  expect(await readClusterCities(source, cluster, 250, () => true)).toHaveLength(249);
  expect(source.getClusterLeaves.mock.calls.map(([, , offset]) => offset)).toEqual([0, 100, 200]);
});

it('stops after a page that nobody waits for any more', async () => {
  // A count of 250 would take three pages, so the single call shows that reading stopped early.
  const source = sourceOf([leaf({ id: '1', name: 'Коломна' })]);
  expect(await readClusterCities(source, cluster, 250, () => false)).toBeNull();
  expect(source.getClusterLeaves).toHaveBeenCalledTimes(1);
});

it('fails for a group without any city', async () => {
  await expect(readClusterCities(sourceOf([leaf({})]), cluster, 1, () => true)).rejects.toThrow();
});
