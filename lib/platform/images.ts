import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import * as ImagePicker from 'expo-image-picker';

import { requestCameraPermission } from './media';
import { openPicker } from './picker';
import type { EncodedJpeg, ImageSource, PickedImage, PickOptions } from './images.types';

export type * from './images.types';

/** One image that the rider picks or takes; null when they leave without one. */
export async function pickImage(
  source: ImageSource,
  { crop, quality = 1 }: PickOptions,
): Promise<PickedImage | null> {
  const pickerOptions: ImagePicker.ImagePickerOptions = {
    mediaTypes: 'images',
    allowsEditing: crop,
    quality,
    exif: false,
  };
  if (source === 'camera' && !(await requestCameraPermission())) {
    throw new Error('Нет доступа к камере. Разрешите его в настройках телефона.');
  }
  const assets = await openPicker(() =>
    source === 'camera'
      ? ImagePicker.launchCameraAsync(pickerOptions)
      : ImagePicker.launchImageLibraryAsync(pickerOptions),
  );
  const asset = assets?.[0];
  if (!asset) return null;
  const { uri, width, height, mimeType } = asset;
  // Android names the type of the original, also after it has encoded the picture anew.
  const encodedAs = uri.endsWith('.png') ? 'image/png' : 'image/jpeg';
  return { uri, width, height, mime: quality < 1 ? encodedAs : mimeType };
}

/** Up to `limit` images, in the order in which the rider chose them; none when they leave. */
export async function pickImages(limit: number): Promise<PickedImage[]> {
  const assets = await openPicker(() =>
    ImagePicker.launchImageLibraryAsync({
      mediaTypes: 'images',
      allowsMultipleSelection: limit > 1,
      orderedSelection: true,
      selectionLimit: limit,
      quality: 1,
      exif: false,
    }),
  );
  return (assets ?? []).slice(0, limit).map(({ uri, width, height }) => ({ uri, width, height }));
}

/** The size in pixels, read from the image itself. */
export async function measureImage(uri: string): Promise<{ width: number; height: number }> {
  const { width, height } = await ImageManipulator.manipulate(uri).renderAsync();
  return { width, height };
}

/** `size` scales the image; with one side given, the other follows, with none it stays as it is. */
export async function encodeJpeg(
  uri: string,
  size: { width?: number; height?: number },
  quality: number,
): Promise<EncodedJpeg> {
  const context = ImageManipulator.manipulate(uri);
  if (size.width !== undefined || size.height !== undefined) context.resize(size);
  const image = await context.renderAsync();
  const saved = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality, base64: true });
  return { uri: saved.uri, base64: saved.base64 ?? null };
}
