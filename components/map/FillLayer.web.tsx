/*
 * Hands its props to BrowserLayer as a layer of type fill.
 */
import { BrowserLayer } from './BrowserLayer';
import type { FillLayerProps } from './mapProps';

export function FillLayer(props: FillLayerProps) {
  return <BrowserLayer type="fill" {...props} />;
}
