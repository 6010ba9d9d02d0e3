/*
 * Hands its props to BrowserLayer as a layer of type line.
 */
import { BrowserLayer } from './BrowserLayer';
import type { LineLayerProps } from './mapProps';

export function LineLayer(props: LineLayerProps) {
  return <BrowserLayer type="line" {...props} />;
}
