import * as ImagePicker from 'expo-image-picker';

import { askPermission } from './askPermission';
import { deletePickedFiles } from './pickedFiles';
import type { PickedMedia } from './media.types';

export type * from './media.types';

const MOST_FILES = 10;
const LONGEST_VIDEO_SEC = 120;

export async function requestCameraPermission(): Promise<boolean> {
  const { granted } = await askPermission(
    ImagePicker.getCameraPermissionsAsync,
    ImagePicker.requestCameraPermissionsAsync,
  );
  return granted;
}

/** Photos and videos that the rider picks, up to ten, or one that they take; none when they leave. */
export async function pickMedia(source: 'library' | 'camera'): Promise<PickedMedia[]> {
  const options: ImagePicker.ImagePickerOptions = {
    mediaTypes: ['images', 'videos'],
    quality: 0.9,
    exif: false,
  };
  void deletePickedFiles();
  const { assets } =
    source === 'camera'
      ? await ImagePicker.launchCameraAsync({ ...options, videoMaxDuration: LONGEST_VIDEO_SEC })
      : await ImagePicker.launchImageLibraryAsync({
          ...options,
          allowsMultipleSelection: true,
          orderedSelection: true,
          selectionLimit: MOST_FILES,
        });
  return (assets ?? []).map(({ uri, type, mimeType, width, duration }) => ({
    uri,
    kind: type === 'video' ? 'video' : 'image',
    mime: mimeType ?? null,
    width,
    durationMs: duration ?? 0,
  }));
}
