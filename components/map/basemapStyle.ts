/*
 * Builds the offline base map as a MapLibre style. basemapStyle picks a palette by the style's
 * address and stacks the layers of four helpers: ground, roads, borders, names. Later layers cover
 * earlier ones, so the order within and between the helpers is part of the look. The data comes
 * from a world outline and from vector tiles, whose features are told apart by source layer and by
 * their kind. Names also carry a zoom, which decides when they show, and a rank, which decides who
 * gives way.
 */
import type {
  ExpressionSpecification,
  LayerSpecification,
  StyleSpecification,
  SymbolLayerSpecification,
} from 'maplibre-gl';

import { mapStyleOf } from '@/lib/map/mapStyles';

import { PALETTES, type BasemapPalette } from './basemapPalette';
import { BASEMAP_PROTOCOL, WORLD } from './basemapTiles';

/** A faint grid over the ground: close in, where the data ends, it still shows how one moves. */
export const GROUND_PATTERN = 'ground-pattern';

/** Without a source of letters the map draws them with the device's fonts; the first name only
 * says how bold. */
const BOLD = ['Map Semibold', 'Roboto', 'Helvetica Neue', 'sans-serif'];
export const MAP_FONT = ['Map Medium', 'Roboto', 'Helvetica Neue', 'sans-serif'];
/**
 * Sets mountains, seas and lakes apart from places where people live.
 */
const ITALIC = ['Map Italic', 'Roboto', 'Helvetica Neue', 'sans-serif'];

/**
 * Spread into a layer, this points it at one source layer of the tiles; 'basemap' must stay the
 * key that basemapStyle gives the source.
 */
const tiles = (name: string) => ({ source: 'basemap', 'source-layer': name }) as const;
/**
 * The literal wrapper keeps the list from being read as an expression of its own. Kinds are
 * compared as strings, so a road class is '3' and not 3.
 */
const isKind = (...kinds: string[]): ExpressionSpecification => [
  'in',
  ['get', 'kind'],
  ['literal', kinds],
];
/**
 * Takes pairs of zoom and value, zooms rising; the cast hides an odd count from the compiler.
 * Before the first stop and after the last the value stands still. Between two stops it grows
 * slowly, then faster: with 0.6 at zoom 4 and 1.5 at zoom 7, zoom 5.5 gives about 0.94, not the
 * 1.05 of a straight line.
 */
const byZoom = (...stops: number[]): ExpressionSpecification => [
  'interpolate',
  ['exponential', 1.4],
  ['zoom'],
  ...(stops as [number, number]),
];

/**
 * Water is the background and everything else lies on it. The world outline comes first, so there
 * is ground even where a tile hasn't arrived. The two shore lines must stay below the land of the
 * tiles, which covers their inland half and leaves a glow on the water; the wider one is 16.25
 * pixels at zoom 6 and 41.6 at zoom 12. Rivers spell out their interpolation because byZoom takes
 * plain numbers, while their widths depend on kind; the last value of each match serves all other
 * kinds.
 */
function groundLayers(palette: BasemapPalette): LayerSpecification[] {
  return [
    { id: 'water', type: 'background', paint: { 'background-color': palette.water } },
    {
      id: 'world-land',
      type: 'fill',
      source: 'world',
      filter: isKind('land'),
      paint: { 'fill-color': palette.land },
    },
    {
      id: 'world-lake',
      type: 'fill',
      source: 'world',
      filter: isKind('lake'),
      paint: { 'fill-color': palette.water },
    },
    ...[
      { width: 26, opacity: 0.35 },
      { width: 10, opacity: 0.5 },
    ].map(({ width, opacity }, index): LayerSpecification => ({
      id: `shore-${index}`,
      type: 'line',
      ...tiles('coast'),
      layout: { 'line-join': 'round' },
      paint: {
        'line-color': palette.shore,
        'line-width': byZoom(2, width / 5, 6, width / 1.6, 12, width * 1.6),
        'line-blur': byZoom(2, width / 6, 6, width / 2, 12, width * 1.2),
        'line-opacity': opacity,
      },
    })),
    { id: 'land', type: 'fill', ...tiles('land'), paint: { 'fill-color': palette.land } },
    {
      id: 'urban',
      type: 'fill',
      ...tiles('urban'),
      minzoom: 4,
      paint: { 'fill-color': palette.urban, 'fill-opacity': byZoom(4, 0.5, 7, 1) },
    },
    // Built-up areas end in gardens, not at a ruler's edge.
    {
      id: 'urban-edge',
      type: 'line',
      ...tiles('urban'),
      minzoom: 7,
      layout: { 'line-join': 'round' },
      paint: {
        'line-color': palette.urban,
        'line-width': byZoom(7, 3, 10, 18, 13, 90),
        'line-blur': byZoom(7, 3, 10, 18, 13, 90),
      },
    },
    {
      id: 'ground',
      type: 'fill',
      ...tiles('land'),
      minzoom: 11,
      paint: { 'fill-pattern': GROUND_PATTERN, 'fill-opacity': byZoom(11, 0, 12.5, 1) },
    },
    {
      id: 'river',
      type: 'line',
      ...tiles('rivers'),
      layout: { 'line-cap': 'round', 'line-join': 'round' },
      paint: {
        'line-color': palette.river,
        'line-width': [
          'interpolate',
          ['exponential', 1.4],
          ['zoom'],
          3,
          ['match', ['get', 'kind'], '1', 0.8, 0.4],
          8,
          ['match', ['get', 'kind'], '1', 2.6, '2', 1.6, 1],
          13,
          ['match', ['get', 'kind'], '1', 10, '2', 6, 3.5],
        ],
      },
    },
    {
      id: 'lake',
      type: 'fill',
      ...tiles('lakes'),
      paint: { 'fill-color': palette.water, 'fill-outline-color': palette.shore },
    },
  ];
}

/**
 * Railways lie lowest, so roads cross over them, and main roads cover small ones. The edge is a
 * wider line directly beneath the main road, not an outline, so the two layers must keep this
 * order and the same filter.
 */
function roadLayers(palette: BasemapPalette): LayerSpecification[] {
  const round = { 'line-cap': 'round', 'line-join': 'round' } as const;
  // Has to stay narrower than the road-main-edge layer, or the edge disappears: at zoom 10 a road
  // of 3 on an edge of 5.5 leaves 1.25 pixels on either side.
  const mainWidth = byZoom(4, 0.6, 7, 1.5, 10, 3, 14, 9);
  return [
    {
      id: 'railway',
      type: 'line',
      ...tiles('railways'),
      minzoom: 6,
      paint: {
        'line-color': palette.railway,
        'line-width': byZoom(6, 0.6, 10, 1.2, 14, 3),
      },
    },
    {
      id: 'road-small',
      type: 'line',
      ...tiles('roads'),
      minzoom: 5.5,
      filter: isKind('3'),
      layout: round,
      paint: {
        'line-color': palette.roads[1],
        'line-width': byZoom(6, 0.5, 9, 1.5, 14, 6),
        'line-opacity': byZoom(5.5, 0.3, 7.5, 1),
      },
    },
    {
      id: 'road-main-edge',
      type: 'line',
      ...tiles('roads'),
      minzoom: 7,
      filter: isKind('1', '2'),
      layout: round,
      paint: { 'line-color': palette.roadEdge, 'line-width': byZoom(7, 3, 10, 5.5, 14, 13) },
    },
    {
      id: 'road-main',
      type: 'line',
      ...tiles('roads'),
      minzoom: 3.5,
      filter: isKind('1', '2'),
      layout: round,
      paint: {
        'line-color': palette.roads[0],
        'line-width': mainWidth,
        'line-opacity': byZoom(3.5, 0.35, 6, 0.9),
      },
    },
  ];
}

/** Under the names of the vendor's styles, so that what hides their borders hides these too. */
function borderLayers(palette: BasemapPalette): LayerSpecification[] {
  // The band in the colour of the land has no filter, so it lies under settled and disputed
  // borders alike and clears roads and region lines away from them; it must come before both.
  // Dashes are measured in line widths: a region's [3, 2] at a width of 2 means 6 pixels of line
  // and 4 of gap.
  return [
    {
      id: 'admin-1-boundary',
      type: 'line',
      ...tiles('regions'),
      minzoom: 3.5,
      layout: { 'line-join': 'round' },
      paint: {
        'line-color': palette.region,
        'line-width': byZoom(4, 0.6, 8, 1.2, 12, 2),
        'line-dasharray': [3, 2],
        'line-opacity': byZoom(3.5, 0.3, 5, 0.8),
      },
    },
    {
      id: 'admin-0-boundary-bg',
      type: 'line',
      ...tiles('borders'),
      paint: { 'line-color': palette.land, 'line-width': byZoom(3, 2.5, 10, 6) },
    },
    {
      id: 'admin-0-boundary',
      type: 'line',
      ...tiles('borders'),
      filter: isKind('border'),
      paint: { 'line-color': palette.border, 'line-width': byZoom(3, 0.8, 10, 2) },
    },
    {
      id: 'admin-0-boundary-disputed',
      type: 'line',
      ...tiles('borders'),
      filter: isKind('disputed'),
      paint: {
        'line-color': palette.border,
        'line-width': byZoom(3, 0.8, 10, 2),
        'line-dasharray': [2, 2],
      },
    },
  ];
}

/**
 * The continent layer must stay the last entry, because basemapStyle cuts it out by position for
 * the view without names.
 */
function nameLayers(palette: BasemapPalette): LayerSpecification[] {
  const names = { ...tiles('names'), type: 'symbol' } as const;
  // Within a layer, names with a lower rank are placed first and so win where two collide.
  const field: SymbolLayerSpecification['layout'] = {
    'text-field': ['get', 'name'],
    'symbol-sort-key': ['get', 'rank'],
  };
  // For names on land; the water label sets a halo in the colour of the water instead.
  const halo = { 'text-halo-color': palette.land, 'text-halo-width': 1.4 } as const;
  // The map works out a filter's zoom at whole levels only, so the added half rounds: a name with
  // zoom 6.5 shows from level 6, one with 6.6 from level 7.
  const due: ExpressionSpecification = ['<=', ['get', 'zoom'], ['+', ['zoom'], 0.5]];
  // Makes both town layers, which differ just in id and in which zooms they take. Size follows the
  // name's own zoom: a town of zoom 4 that is no capital has 11.5 at map zoom 3, 15.5 at 7 and 20
  // at 11, so 13.5 at 5. A value that matches no listed number takes the last one. The name sits
  // above its dot until zoom 10, where the dots end and the offset moves it down onto the place
  // itself.
  const townLabel = (id: string, size: ExpressionSpecification): LayerSpecification => ({
    id,
    ...names,
    minzoom: 2.5,
    filter: ['all', isKind('town', 'capital'), size, due],
    layout: {
      ...field,
      'text-font': BOLD,
      // A town grows with every zoom since it first showed.
      'text-size': [
        'interpolate',
        ['linear'],
        ['zoom'],
        3,
        ['match', ['get', 'kind'], 'capital', 13, 11.5],
        7,
        ['match', ['get', 'zoom'], 2, 19, 3, 17, 4, 15.5, 5, 14, 6, 13, 12],
        11,
        ['match', ['get', 'zoom'], 2, 25, 3, 22, 4, 20, 5, 18, 6, 16, 7, 14.5, 8, 13.5, 12.5],
      ],
      'text-anchor': 'bottom',
      'text-offset': ['step', ['zoom'], ['literal', [0, -0.35]], 10, ['literal', [0, 0.4]]],
      'text-max-width': 8,
      'text-padding': 3,
    },
    paint: { ...halo, 'text-color': palette.text },
  });
  // The map places names from the topmost layer down, so in a collision a country beats a major
  // town, that one a region, and a region a minor town. Moving an entry changes who gives way. The
  // dots come first and lie beneath all names.
  return [
    {
      id: 'settlement-dot',
      type: 'circle',
      ...tiles('names'),
      minzoom: 2.5,
      maxzoom: 10,
      filter: ['all', isKind('town', 'capital'), due],
      paint: {
        'circle-color': palette.text,
        'circle-opacity': 0.75,
        'circle-radius': ['match', ['get', 'kind'], 'capital', 2.8, 1.8],
        'circle-stroke-color': palette.land,
        'circle-stroke-width': 1,
      },
    },
    {
      id: 'mountain-label',
      ...names,
      minzoom: 4,
      filter: ['all', isKind('mountain'), due],
      layout: {
        ...field,
        'text-font': ITALIC,
        'text-size': byZoom(4, 11, 8, 15),
        'text-letter-spacing': 0.12,
        'text-max-width': 8,
      },
      paint: { ...halo, 'text-color': palette.mountainText },
    },
    {
      id: 'water-label',
      ...names,
      filter: ['all', isKind('sea', 'lake'), due],
      layout: {
        ...field,
        'text-font': ITALIC,
        'text-size': byZoom(2, 11, 7, 15),
        'text-letter-spacing': 0.1,
        'text-max-width': 7,
      },
      paint: {
        'text-color': palette.waterText,
        'text-halo-color': palette.water,
        'text-halo-width': 1,
      },
    },
    townLabel('settlement-minor-label', ['>', ['get', 'zoom'], 5]),
    {
      id: 'region-label',
      ...names,
      minzoom: 4,
      maxzoom: 8,
      filter: ['all', isKind('region'), due],
      layout: {
        ...field,
        'text-font': MAP_FONT,
        'text-size': byZoom(4, 10, 7, 12.5),
        'text-transform': 'uppercase',
        'text-letter-spacing': 0.08,
        'text-max-width': 9,
        'text-padding': 4,
        // A region's name gives way to its towns.
        'text-variable-anchor': ['center', 'top', 'bottom', 'left', 'right'],
        'text-radial-offset': 2,
      },
      paint: { ...halo, 'text-color': palette.quietText, 'text-opacity': 0.8 },
    },
    townLabel('settlement-major-label', ['<=', ['get', 'zoom'], 5]),
    {
      id: 'country-label',
      ...names,
      maxzoom: 6,
      filter: ['all', isKind('country'), due],
      layout: {
        ...field,
        'text-font': BOLD,
        'text-size': byZoom(1, 11, 5, 16),
        'text-transform': 'uppercase',
        'text-letter-spacing': 0.15,
        'text-max-width': 7,
      },
      paint: { ...halo, 'text-color': palette.quietText },
    },
    // The topmost layer of the vendor's styles, which the fog lies on.
    {
      id: 'continent-label',
      ...names,
      filter: isKind('continent'),
      layout: { ...field, 'text-font': BOLD },
    },
  ];
}

/** The offline base map in the colours of a style; nature's view is without roads and names. */
export function basemapStyle(
  styleURL: string,
  projection: 'mercator' | 'globe',
): StyleSpecification {
  // When no style key is found for the address, the map still opens, in the colours of streets.
  const key = mapStyleOf(styleURL) ?? 'streets';
  const palette = PALETTES[key];
  // Hybrid shares this palette but keeps its roads and names. Even the bare view keeps the
  // continent layer, since other layers are placed relative to it.
  const bare = key === 'satellite';
  return {
    version: 8,
    projection: { type: projection },
    sources: {
      world: { type: 'geojson', data: WORLD, maxzoom: 5 },
      basemap: { type: 'vector', tiles: [`${BASEMAP_PROTOCOL}://{z}/{x}/{y}`], maxzoom: 6 },
    },
    layers: [
      ...groundLayers(palette),
      ...(bare ? [] : roadLayers(palette)),
      ...borderLayers(palette),
      ...(bare ? nameLayers(palette).slice(-1) : nameLayers(palette)),
    ],
  };
}
