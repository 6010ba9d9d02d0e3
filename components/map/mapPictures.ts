/*
 * Turns a React Native image source into an address and loads that address as a browser image.
 */
import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

export interface Picture {
  uri: string;
  /** In points, where the bundler knows it. */
  width?: number;
}

export function pictureOf(source: ImageSourcePropType): Picture | null {
  if (typeof source === 'number' || typeof source === 'string') {
    const { uri, width } = Asset.fromModule(source);
    return { uri, width: width ?? undefined };
  }
  // Of a list only the first entry counts; an empty list or an entry without an address gives
  // null.
  const first = Array.isArray(source) ? source[0] : source;
  return first?.uri ? { uri: first.uri, width: first.width } : null;
}

export async function loadPicture(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  // Has to come before src, which starts the request; WebGL refuses pictures from another origin
  // that were fetched without it.
  image.crossOrigin = 'anonymous';
  image.src = uri;
  // Rejects when the picture can't be loaded or decoded, so a returned image is ready to draw.
  await image.decode();
  return image;
}
