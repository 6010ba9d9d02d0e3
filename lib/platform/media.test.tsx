import * as ImagePicker from 'expo-image-picker';
import { Alert } from 'react-native';

import { passTime } from '@/test/platform/clock';

/** The phone's own module; elsewhere in tests a double takes its place. */
const load = () => import('./media');

test.each([
  ['Фото', 'images'],
  ['Видео', 'videos'],
  ['Отмена', null],
])('the camera is asked for one kind, since it knows no choice: %s', async (choice, kind) => {
  jest.spyOn(Alert, 'alert').mockImplementation((_title, _message, buttons) => {
    passTime(1000);
    buttons?.find(({ text }) => text === choice)?.onPress?.();
  });
  const asset = { uri: 'file:///cache/ImagePicker/1', width: 4, height: 3 };
  const camera = jest
    .spyOn(ImagePicker, 'launchCameraAsync')
    .mockResolvedValue({ canceled: false, assets: [asset] });
  camera.mockClear();
  const { pickMedia } = await load();
  await expect(pickMedia('camera')).resolves.toHaveLength(kind ? 1 : 0);
  expect(camera.mock.calls.map(([options]) => options?.mediaTypes)).toEqual(kind ? [kind] : []);
});
