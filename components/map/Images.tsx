/*
 * Registers the named pictures with the phone's map, unchanged.
 */
import Mapbox from '@rnmapbox/maps';

import type { ImagesProps } from './mapProps';

export function Images({ images }: ImagesProps) {
  return <Mapbox.Images images={images} />;
}
