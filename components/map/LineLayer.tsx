/*
 * Draws a Mapbox line layer on the source found in the context; a sourceID in the props would
 * replace it.
 */
import Mapbox from '@rnmapbox/maps';
import { use, type ComponentProps } from 'react';

import type { LineLayerProps } from './mapProps';
import { SourceContext } from './sourceContext';

export function LineLayer(props: LineLayerProps) {
  const source = use(SourceContext);
  const layer = props as ComponentProps<typeof Mapbox.LineLayer>;
  return <Mapbox.LineLayer sourceID={source} {...layer} />;
}
