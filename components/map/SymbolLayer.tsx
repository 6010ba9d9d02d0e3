import Mapbox from '@rnmapbox/maps';
import { use, type ComponentProps } from 'react';

import type { SymbolLayerProps } from './mapProps';
import { SourceContext } from './sourceContext';

/** The vendor's styles write with it: an offline region has no letters of another one. */
const FONT = { textFont: ['DIN Pro Regular', 'Arial Unicode MS Regular'] };

export function SymbolLayer({ style, ...props }: SymbolLayerProps) {
  const source = use(SourceContext);
  const layer = {
    ...props,
    style: style?.textField === undefined ? style : { ...FONT, ...style },
  } as ComponentProps<typeof Mapbox.SymbolLayer>;
  return <Mapbox.SymbolLayer sourceID={source} {...layer} />;
}
