/*
 * Draws the marker with BrowserMarker, turning allowOverlap into mayCover, off by default.
 */
import { BrowserMarker } from './BrowserMarker';
import type { MarkerViewProps } from './mapProps';

export function MarkerView({ allowOverlap = false, ...props }: MarkerViewProps) {
  return <BrowserMarker mayCover={allowOverlap} {...props} />;
}
