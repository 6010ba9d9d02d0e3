import * as ImagePicker from 'expo-image-picker';

/** The phone's own module; elsewhere in tests a double takes its place. */
const load = () => import('./images');

test.each([
  ['photo.jpeg', 'image/heic', 'image/jpeg'],
  ['sticker.webp', 'image/webp', 'image/jpeg'],
  ['screenshot.png', 'image/png', 'image/png'],
])('says what %s has become, which was %s', async (name, mimeType, mime) => {
  const asset = { uri: `file:///cache/ImagePicker/${name}`, width: 4, height: 3, mimeType };
  jest
    .spyOn(ImagePicker, 'launchImageLibraryAsync')
    .mockResolvedValue({ canceled: false, assets: [asset] });
  const { pickImage } = await load();
  await expect(pickImage('library', { crop: false, quality: 0.85 })).resolves.toMatchObject({
    mime,
  });
  await expect(pickImage('library', { crop: false })).resolves.toMatchObject({ mime: mimeType });
});
