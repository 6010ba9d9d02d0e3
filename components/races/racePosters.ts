import type { ImageSourcePropType } from 'react-native';

import enduro from '@/assets/races/enduro.jpg';
import hardEnduro from '@/assets/races/hard-enduro.jpg';
import motocross from '@/assets/races/motocross.jpg';

/** Posters that ship with the app, by the very address that races name. */
const SHIPPED = new Map([
  ['https://example.org/velq-trial-races/posters/motocross.jpg', motocross],
  ['https://example.org/velq-trial-races/posters/enduro.jpg', enduro],
  ['https://example.org/velq-trial-races/posters/hard-enduro.jpg', hardEnduro],
]);

export function racePosterSource(url: string): ImageSourcePropType {
  return SHIPPED.get(url) ?? { uri: url };
}
