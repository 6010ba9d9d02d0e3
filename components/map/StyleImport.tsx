/*
 * Passes its props unchanged to the SDK's style import.
 */
import Mapbox from '@rnmapbox/maps';

import type { StyleImportProps } from './mapProps';

export function StyleImport(props: StyleImportProps) {
  return <Mapbox.StyleImport {...props} />;
}
