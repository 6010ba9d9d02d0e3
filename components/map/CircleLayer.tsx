/*
 * Draws a Mapbox circle layer on the source that surrounds it; a sourceID among the props would
 * win, being spread later.
 */
import Mapbox from '@rnmapbox/maps';
import { use, type ComponentProps } from 'react';

import type { CircleLayerProps } from './mapProps';
import { SourceContext } from './sourceContext';

export function CircleLayer(props: CircleLayerProps) {
  const source = use(SourceContext);
  const layer = props as ComponentProps<typeof Mapbox.CircleLayer>;
  return <Mapbox.CircleLayer sourceID={source} {...layer} />;
}
