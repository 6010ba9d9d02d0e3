/*
 * Draws a browser map's symbols by handing all its props to BrowserLayer.
 */
import { BrowserLayer } from './BrowserLayer';
import type { SymbolLayerProps } from './mapProps';

export function SymbolLayer(props: SymbolLayerProps) {
  return <BrowserLayer type="symbol" {...props} />;
}
