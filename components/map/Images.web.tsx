import { Asset } from 'expo-asset';
import { useEffect } from 'react';
import type { ImageSourcePropType } from 'react-native';

import { useBrowserMap } from './browserMap';
import type { ImagesProps } from './mapProps';

/** The address of a picture, and its width in points where the bundler knows it. */
function pictureOf(source: ImageSourcePropType): { uri: string; width?: number } | null {
  if (typeof source === 'number' || typeof source === 'string') {
    const { uri, width } = Asset.fromModule(source);
    return { uri, width: width ?? undefined };
  }
  const first = Array.isArray(source) ? source[0] : source;
  return first?.uri ? { uri: first.uri, width: first.width } : null;
}

async function loadPicture(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = uri;
  await image.decode();
  return image;
}

export function Images({ images }: ImagesProps) {
  const { map, styleNumber } = useBrowserMap();
  useEffect(() => {
    if (!styleNumber) return undefined;
    let wanted = true;
    for (const [name, source] of Object.entries(images)) {
      const picture = pictureOf(source);
      if (!picture || map.hasImage(name)) continue;
      void loadPicture(picture.uri).then(
        (image) => {
          if (!wanted || map.hasImage(name)) return;
          const pixelRatio = picture.width ? image.naturalWidth / picture.width : 1;
          map.addImage(name, image, { pixelRatio });
        },
        () => console.warn(`The map picture "${name}" could not be read`),
      );
    }
    return () => {
      wanted = false;
    };
  }, [map, styleNumber, images]);
  return null;
}
