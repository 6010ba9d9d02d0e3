/*
 * Passes its props unchanged to the SDK's marker view.
 */
import Mapbox from '@rnmapbox/maps';

import type { MarkerViewProps } from './mapProps';

export function MarkerView(props: MarkerViewProps) {
  return <Mapbox.MarkerView {...props} />;
}
