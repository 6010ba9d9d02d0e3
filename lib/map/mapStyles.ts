export type MapStyleKey = 'streets' | 'satellite' | 'hybrid' | '3d' | 'offroad' | 'exploration';

/** The public styles of the map's vendor. "exploration" is "offroad" under the fog. */
export const STYLE_URLS: Readonly<Record<MapStyleKey, string>> = {
  streets: 'mapbox://styles/mapbox/dark-v11',
  satellite: 'mapbox://styles/mapbox/satellite-v9',
  hybrid: 'mapbox://styles/mapbox/satellite-streets-v12',
  '3d': 'mapbox://styles/mapbox/standard',
  offroad: 'mapbox://styles/mapbox/outdoors-v12',
  exploration: 'mapbox://styles/mapbox/outdoors-v12',
};

/** In the order in which the rider chooses. */
export const MAP_STYLES: readonly { key: MapStyleKey; label: string }[] = [
  { key: 'streets', label: 'Схема' },
  { key: 'satellite', label: 'Спутник' },
  { key: 'hybrid', label: 'Гибрид' },
  { key: '3d', label: '3D' },
  { key: 'offroad', label: 'Рельеф' },
  { key: 'exploration', label: 'Мои исследования' },
];

/** The first style with this address, so "offroad" stands for both that share one. */
export function mapStyleOf(styleURL: string): MapStyleKey | undefined {
  return MAP_STYLES.find(({ key }) => STYLE_URLS[key] === styleURL)?.key;
}
