import type { ImagePickerAsset, ImagePickerResult } from 'expo-image-picker';

import { giveUpLostPickers, openPicker } from './picker';

const PHOTO: ImagePickerAsset = { uri: 'file:///cache/ImagePicker/1.jpg', width: 4, height: 3 };
const PICKED: ImagePickerResult = { canceled: false, assets: [PHOTO] };
const LEFT: ImagePickerResult = { canceled: true, assets: null };

test('a picker that was lost with its window frees who waits, and the next one opens at once', async () => {
  let isOpen = false;
  let windows = 0;
  // As the phone's own module does it.
  const pick = (answer: ImagePickerResult | Promise<never>) =>
    openPicker(async () => {
      try {
        if (isOpen) return LEFT;
        isOpen = true;
        windows += 1;
        return await answer;
      } finally {
        isOpen = false;
      }
    });
  giveUpLostPickers();
  await expect(pick(LEFT)).resolves.toEqual([]);

  const lost = pick(new Promise<never>(() => {}));
  giveUpLostPickers();
  await expect(lost).resolves.toBeNull();
  await expect(pick(PICKED)).resolves.toEqual([PHOTO]);
  await expect(pick(LEFT)).resolves.toEqual([]);
  expect(windows).toBe(4);
});
