/*
 * Passes its props straight to the Mapbox SDK's own location puck.
 */
import Mapbox from '@rnmapbox/maps';

import type { LocationPuckProps } from './mapProps';

export function LocationPuck(props: LocationPuckProps) {
  return <Mapbox.LocationPuck {...props} />;
}
