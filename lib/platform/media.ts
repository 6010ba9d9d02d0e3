import * as ImagePicker from 'expo-image-picker';

import { showAlert } from './alerts';
import { askPermission } from './askPermission';
import { findTakenFile } from './pickedFiles';
import { openPicker } from './picker';
import type { MediaSource, PickedMedia } from './media.types';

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

/** Android's camera takes either photos or films, as it is asked to. */
function askWhatToTake(): Promise<ImagePicker.MediaType | null> {
  return new Promise((resolve) => {
    const choice = (text: string, kind: ImagePicker.MediaType | null) => ({
      text,
      onPress: () => resolve(kind),
    });
    showAlert(
      'Что снять?',
      undefined,
      [choice('Отмена', null), choice('Видео', 'videos'), choice('Фото', 'images')],
      { cancelable: true, onDismiss: () => resolve(null) },
    );
  });
}

async function launch(
  source: 'library' | 'camera',
): Promise<ImagePicker.ImagePickerAsset[] | null> {
  const options: ImagePicker.ImagePickerOptions = { quality: 0.9, exif: false };
  if (source === 'library') {
    return openPicker(() =>
      ImagePicker.launchImageLibraryAsync({
        ...options,
        mediaTypes: ['images', 'videos'],
        allowsMultipleSelection: true,
        orderedSelection: true,
        selectionLimit: MOST_FILES,
      }),
    );
  }
  const kind = await askWhatToTake();
  if (!kind) return [];
  return openPicker(() =>
    ImagePicker.launchCameraAsync({
      ...options,
      mediaTypes: kind,
      videoMaxDuration: LONGEST_VIDEO_SEC,
    }),
  );
}

/** Photos and videos that the rider picks, up to ten, or one that they take; none when they leave. */
export async function pickMedia(source: MediaSource): Promise<PickedMedia[]> {
  if (typeof source === 'object') {
    // The picker forgets with the app what it was asked for, but the camera has written its file.
    const uri = await findTakenFile(source.takenSince);
    const kind = uri?.endsWith('.mp4') ? 'video' : 'image';
    return uri ? [{ uri, kind, mime: null, width: 0, durationMs: 0 }] : [];
  }
  const assets = await launch(source);
  // "Nothing" would end the search for what the camera took: the page that has asked is gone anyway.
  if (!assets) return new Promise(() => {});
  return assets.map(({ uri, type, mimeType, width, duration }) => ({
    uri,
    kind: type === 'video' ? 'video' : 'image',
    mime: mimeType ?? null,
    width,
    durationMs: duration ?? 0,
  }));
}
