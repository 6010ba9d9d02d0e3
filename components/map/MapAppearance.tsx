/*
 * Decides what to override on a base map. A style key is used as it is, an address is first turned
 * into a key, and that key selects hidden layers, an import setting or nothing. The fog looks at
 * the given key alone, so an address never brings it.
 */
import { memo } from 'react';

import { mapStyleOf, type MapStyleKey } from '@/lib/map/mapStyles';

import { ExplorationMask } from './ExplorationMask';
import { LineLayer } from './LineLayer';
import { StyleImport } from './StyleImport';

const HIDDEN = { visibility: 'none' } as const;
const NO_BORDERS = { showAdminBoundaries: false };

function WithoutBorders({ mapStyle }: { mapStyle: MapStyleKey | undefined }) {
  // An address without a known style ends here too, and its map stays as it is.
  if (!mapStyle || mapStyle === 'satellite') return null;
  if (mapStyle === '3d') return <StyleImport id="basemap" existing config={NO_BORDERS} />;
  return (
    <>
      <LineLayer id="admin-0-boundary-bg" existing style={HIDDEN} />
      <LineLayer id="admin-0-boundary" existing style={HIDDEN} />
      <LineLayer id="admin-0-boundary-disputed" existing style={HIDDEN} />
    </>
  );
}

/**
 * One of the two is always there: without a key, the address is a string to look up.
 */
type MapAppearanceProps =
  { mapStyle: MapStyleKey; styleURL?: undefined } | { mapStyle?: undefined; styleURL: string };

/** Makes every map of the app look the same: no national borders, and the fog where it belongs. */
export const MapAppearance = memo(function MapAppearance({
  mapStyle,
  styleURL,
}: MapAppearanceProps) {
  return (
    <>
      <WithoutBorders mapStyle={mapStyle ?? mapStyleOf(styleURL)} />
      {mapStyle === 'exploration' && <ExplorationMask />}
    </>
  );
});
