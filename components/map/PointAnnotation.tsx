/*
 * Passes its props unchanged to the SDK's point annotation.
 */
import Mapbox from '@rnmapbox/maps';

import type { PointAnnotationProps } from './mapProps';

export function PointAnnotation(props: PointAnnotationProps) {
  return <Mapbox.PointAnnotation {...props} />;
}
