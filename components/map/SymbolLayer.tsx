import Mapbox from '@rnmapbox/maps';
import { use, type ComponentProps } from 'react';

import type { SymbolLayerProps } from './mapProps';
import { SourceContext } from './sourceContext';

export function SymbolLayer(props: SymbolLayerProps) {
  const source = use(SourceContext);
  const layer = props as ComponentProps<typeof Mapbox.SymbolLayer>;
  return <Mapbox.SymbolLayer sourceID={source} {...layer} />;
}
