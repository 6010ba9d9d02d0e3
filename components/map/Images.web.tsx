import { Asset } from 'expo-asset';
import { useEffect } from 'react';
import type { ImageSourcePropType } from 'react-native';

import { useBrowserMap } from './browserMap';
import type { ImagesProps } from './mapProps';

interface Picture {
  uri: string;
  /** In points, where the bundler knows it. */
  width?: number;
}

function pictureOf(source: ImageSourcePropType): Picture | null {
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
  const { map, styleNumber, pictures } = useBrowserMap();
  useEffect(() => {
    if (!styleNumber) return undefined;
    let wanted = true;
    const add = async (name: string, { uri, width }: Picture) => {
      try {
        const image = await loadPicture(uri);
        if (!wanted || map.hasImage(name)) return;
        map.addImage(name, image, { pixelRatio: width ? image.naturalWidth / width : 1 });
      } catch {
        console.warn(`The map picture "${name}" could not be read`);
      }
    };
    for (const [name, source] of Object.entries(images)) {
      const picture = pictureOf(source);
      if (picture && !map.hasImage(name)) pictures.set(name, add(name, picture));
    }
    return () => {
      wanted = false;
    };
  }, [map, styleNumber, pictures, images]);
  return null;
}
