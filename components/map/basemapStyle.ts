import type { StyleSpecification } from 'maplibre-gl';

export const BASEMAP_CREDIT = '© участники OpenStreetMap · GeoNames · Natural Earth';

export function basemapStyle(
  _styleURL: string,
  projection: 'mercator' | 'globe',
): StyleSpecification {
  return {
    version: 8,
    projection: { type: projection },
    sources: {},
    layers: [{ id: 'land', type: 'background', paint: { 'background-color': '#16191D' } }],
  };
}
