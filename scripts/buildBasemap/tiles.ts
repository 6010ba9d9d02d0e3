/*
 * Cuts the basemap's shapes and labels into vector tiles, from zoom 0 to `LAST_ZOOM`. `tileLayers`
 * reads the sources and says from which zoom on each group of features shows; `buildTiles` gives
 * each group its own index, asks it for every tile and encodes what it finds. The order of groups
 * and tiles carries through to the packed file, which a test compares byte by byte, so it has to
 * stay stable.
 */
import { GeoJSONVT } from '@maplibre/geojson-vt';
import { fromGeojsonVt } from '@maplibre/vt-pbf';
import type { Feature } from 'geojson';

import { coastOf } from './coast';
import { natureLabels, regionLabels, townLabels } from './labels';
import { readShapes, type SourceShape } from './source';

/** Closer in, the map magnifies these tiles: the data has no more detail. */
export const LAST_ZOOM = 6;
/** The finest grid that the map library reads: 22 m in the middle of Russia. */
const EXTENT = 8192;

/**
 * A group of features that appear together. Several groups may bear one name: they end up in the
 * same layer of a tile, the minor ones only closer in.
 */
interface TileLayer {
  name: string;
  firstZoom: number;
  features: Feature[];
}

/**
 * GeoJSON takes the first ring of a polygon for its outline and the others for holes, so the order
 * of the rings in the source counts.
 */
const areas = (shapes: SourceShape[]): Feature[] =>
  shapes.map(({ kind, lines }) => ({
    type: 'Feature',
    properties: { kind },
    geometry: { type: 'Polygon', coordinates: lines },
  }));

/** One feature for each class: thousands of small ones would only carry its name along. */
function lines(shapes: SourceShape[]): Feature[] {
  const kinds = new Map<string, SourceShape['lines']>();
  for (const { kind, lines: some } of shapes)
    kinds.set(kind, [...(kinds.get(kind) ?? []), ...some]);
  return [...kinds].map(([kind, coordinates]) => ({
    type: 'Feature',
    properties: { kind },
    geometry: { type: 'MultiLineString', coordinates },
  }));
}

function tileLayers(): TileLayer[] {
  // Without kinds, all shapes of the file pass.
  const of = (name: string, ...kinds: string[]) =>
    readShapes(name).filter(({ kind }) => !kinds.length || kinds.includes(kind));
  // The coast has no source of its own: it is derived from the rings of the land. Its kind '-'
  // below merely fills the property that `lines` sets.
  const coast = coastOf(of('land').flatMap((shape) => shape.lines));
  return [
    { name: 'land', firstZoom: 0, features: areas(of('land')) },
    { name: 'coast', firstZoom: 0, features: lines([{ kind: '-', lines: coast }]) },
    { name: 'urban', firstZoom: 4, features: areas(of('urban')) },
    { name: 'lakes', firstZoom: 0, features: areas(of('lakes', '1')) },
    { name: 'lakes', firstZoom: 4, features: areas(of('lakes', '2')) },
    { name: 'lakes', firstZoom: 6, features: areas(of('lakes', '3')) },
    { name: 'rivers', firstZoom: 2, features: lines(of('rivers', '1')) },
    { name: 'rivers', firstZoom: 4, features: lines(of('rivers', '2')) },
    { name: 'rivers', firstZoom: 5, features: lines(of('rivers', '3')) },
    { name: 'roads', firstZoom: 3, features: lines(of('roads', '1', '2')) },
    { name: 'roads', firstZoom: 5, features: lines(of('roads', '3')) },
    { name: 'railways', firstZoom: 5, features: lines(of('railways')) },
    { name: 'borders', firstZoom: 0, features: lines(of('borders')) },
    { name: 'regions', firstZoom: 3, features: lines(of('regions')) },
    { name: 'names', firstZoom: 0, features: natureLabels() },
    { name: 'names', firstZoom: 3, features: regionLabels() },
    {
      name: 'names',
      firstZoom: 2,
      features: townLabels().filter((town) => town.properties.zoom < 6),
    },
    {
      name: 'names',
      firstZoom: 6,
      features: townLabels().filter((town) => town.properties.zoom >= 6),
    },
  ];
}

/** Every tile that holds anything, by "zoom/column/row". */
export function buildTiles(): Map<string, Uint8Array> {
  // With `indexMaxZoom` 0 only the topmost tile is cut at once, deeper ones when they are asked
  // for. The buffer of 128 out of 8192 units lets shapes reach a 64th of a tile past its edge, so
  // that strokes go on across the seam.
  const layers = tileLayers().map((layer) => ({
    ...layer,
    index: new GeoJSONVT(
      { type: 'FeatureCollection', features: layer.features },
      { maxZoom: LAST_ZOOM, indexMaxZoom: 0, extent: EXTENT, buffer: 128, tolerance: 4 },
    ),
  }));
  const tiles = new Map<string, Uint8Array>();
  for (let zoom = 0; zoom <= LAST_ZOOM; zoom += 1) {
    // Each zoom doubles the columns and rows: 64 by 64 at zoom 6.
    const across = 2 ** zoom;
    for (let column = 0; column < across; column += 1) {
      for (let row = 0; row < across; row += 1) {
        const content: Parameters<typeof fromGeojsonVt>[0] = {};
        for (const { name, firstZoom, index } of layers) {
          // Groups that start closer in are skipped before their index is asked.
          const tile = zoom >= firstZoom && index.getTile(zoom, column, row);
          if (!tile || !tile.features.length) continue;
          const features = tile.features as (typeof content)[string]['features'];
          // Appends, since an earlier group may have filled this layer: at zoom 6 the lakes come
          // from three groups.
          content[name] = { features: [...(content[name]?.features ?? []), ...features] };
        }
        if (!Object.keys(content).length) continue;
        const bytes = fromGeojsonVt(content, { version: 2, extent: EXTENT });
        tiles.set(`${zoom}/${column}/${row}`, bytes);
      }
    }
  }
  return tiles;
}
