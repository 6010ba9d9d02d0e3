/*
 * Turns the visited places of a snapshot into two GeoJSON collections for maps: points at the
 * centres of cities, and outlines of cities and villages. The snapshot only decides which ids
 * count as visited, while names, kinds, centres and boundaries come from the catalog. The last
 * result for a snapshot object is held, so a repeated call with the same pair gives back the same
 * object.
 */
import type { FeatureCollection, MultiPolygon, Point, Polygon } from 'geojson';

import type { ExplorationCatalog, ExplorationPlace, ExplorationSnapshot } from './records';

interface PlaceName {
  id: string;
  name: string;
}

/** The visited places as maps draw them. */
export interface ExplorationRenderData {
  cities: FeatureCollection<Point, PlaceName>;
  /** Cities and villages. */
  boundaries: FeatureCollection<Polygon | MultiPolygon, PlaceName>;
}

const NOTHING: ExplorationRenderData = {
  cities: { type: 'FeatureCollection', features: [] },
  boundaries: { type: 'FeatureCollection', features: [] },
};

/**
 * Held weakly, so an entry can go together with its snapshot. A snapshot has one entry, and
 * another catalog replaces it.
 */
const known = new WeakMap<
  ExplorationSnapshot,
  { catalog: ExplorationCatalog; data: ExplorationRenderData }
>();

const nameOf = ({ id, name }: ExplorationPlace): PlaceName => ({ id, name });

/** The same object for the same snapshot and catalog, so that it can be asked for at every drawing. */
export function explorationRenderData(
  snapshot: ExplorationSnapshot | null,
  catalog: ExplorationCatalog,
): ExplorationRenderData {
  if (!snapshot) return NOTHING;
  const held = known.get(snapshot);
  // Compares the catalog by identity: an equal copy would cause a new build.
  if (held?.catalog === catalog) return held.data;
  const visited = new Set(snapshot.places.filter((place) => place.visited).map(({ id }) => id));
  // A visited id that the catalog lacks is dropped silently.
  const places = catalog.places.filter(({ id, kind }) => kind !== 'region' && visited.has(id));
  const data: ExplorationRenderData = {
    cities: {
      type: 'FeatureCollection',
      features: places
        .filter(({ kind }) => kind === 'city')
        .map((place) => ({
          type: 'Feature',
          geometry: { type: 'Point', coordinates: place.center },
          properties: nameOf(place),
        })),
    },
    boundaries: {
      type: 'FeatureCollection',
      features: places.map((place) => ({ ...place.boundary, properties: nameOf(place) })),
    },
  };
  known.set(snapshot, { catalog, data });
  return data;
}
