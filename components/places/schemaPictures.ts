import type { ImageProps } from 'expo-image';

import largeLoop from '@/assets/places/layouts/large.jpg';
import smallLoop from '@/assets/places/layouts/small.jpg';
import type { LayoutImage } from '@/lib/places/placeLayouts';

/** Drawings of the trial track, which ship with the app, by the end of their address. */
const SHIPPED = new Map([
  ['/storage/track/1/velq-trial-large.jpg', largeLoop],
  ['/storage/track/1/velq-trial-small.jpg', smallLoop],
]);

export function schemaPicture({ url, cacheKey }: LayoutImage): ImageProps['source'] {
  const [, path = ''] = /^https?:\/\/[^/]+(.*)$/.exec(url) ?? [];
  return SHIPPED.get(path) ?? { uri: url, cacheKey };
}
