/*
 * Loads named pictures and adds them to the browser map, again for each new style. The promise of
 * each load goes into the shared `pictures` under its name.
 */
import { useEffect } from 'react';

import { useBrowserMap } from './browserMap';
import { loadPicture, pictureOf, type Picture } from './mapPictures';
import type { ImagesProps } from './mapProps';

export function Images({ images }: ImagesProps) {
  const { map, styleNumber, pictures } = useBrowserMap();
  useEffect(() => {
    if (!styleNumber) return undefined;
    let wanted = true;
    const add = async (name: string, { uri, width }: Picture) => {
      try {
        const image = await loadPicture(uri);
        // Asked again after the wait, as the name may have been taken meanwhile.
        if (!wanted || map.hasImage(name)) return;
        // A file 96 pixels wide with a width of 48 gets a ratio of 2 and is drawn 48 wide.
        map.addImage(name, image, { pixelRatio: width ? image.naturalWidth / width : 1 });
      } catch {
        // Caught here, so the stored promise doesn't reject.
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
