/*
 * Draws the annotation with BrowserMarker, with mayCover switched on.
 */
import { BrowserMarker } from './BrowserMarker';
import type { PointAnnotationProps } from './mapProps';

export function PointAnnotation(props: PointAnnotationProps) {
  return <BrowserMarker mayCover {...props} />;
}
