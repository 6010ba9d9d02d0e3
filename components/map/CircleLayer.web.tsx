/*
 * Hands its props to BrowserLayer as a layer of type circle.
 */
import { BrowserLayer } from './BrowserLayer';
import type { CircleLayerProps } from './mapProps';

export function CircleLayer(props: CircleLayerProps) {
  return <BrowserLayer type="circle" {...props} />;
}
