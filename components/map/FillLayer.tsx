/*
 * Draws a Mapbox fill layer on the source given by the context, unless the props name a sourceID
 * themselves.
 */
import Mapbox from '@rnmapbox/maps';
import { use, type ComponentProps } from 'react';

import type { FillLayerProps } from './mapProps';
import { SourceContext } from './sourceContext';

export function FillLayer(props: FillLayerProps) {
  const source = use(SourceContext);
  const layer = props as ComponentProps<typeof Mapbox.FillLayer>;
  return <Mapbox.FillLayer sourceID={source} {...layer} />;
}
