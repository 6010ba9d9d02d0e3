/*
 * Follows a picked photo through shrinking, removal of metadata and clean-up, with a fake encoder
 * whose answer each test can replace. The failures are passed through the same function that
 * chooses the rider's message, so the tests compare the text a rider would read and not the raw
 * error.
 */
import assert from 'node:assert';

import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { fileExists, writeBase64 } from '@/test/platform/files';
import { imageLog, setImages } from '@/test/platform/images';

import { shareFailureText } from './shareFailure';
import { pickSharePhoto } from './sharePhoto';

/** With a place in its metadata, and as long as a real one. */
const HEAD = [0xff, 0xd8];
const PLACE = [0xff, 0xe1, 0, 4, 5, 5];
const PICTURE = [0xff, 0xda, ...Array<number>(300_000).fill(7), 0xff, 0xd9];
const base64 = (...parts: number[][]) => Buffer.from(parts.flat()).toString('base64');

/**
 * Upright, so the limit of 1600 for the longest side applies to the height.
 */
const picked = { uri: 'file:///moto', width: 3000, height: 4000 };
beforeEach(() => {
  resetDevice();
  setImages({ picked, encode: () => base64(HEAD, PLACE, PICTURE) });
});

test('a photo becomes smaller, loses its metadata and leaves no file behind', async () => {
  // The file has to exist beforehand, or its absence at the end would prove nothing.
  await writeBase64('file:///moto.jpg', '');
  await expect(pickSharePhoto(() => true)).resolves.toBe(
    `data:image/jpeg;base64,${base64(HEAD, PICTURE)}`,
  );
  expect(imageLog()).toMatchObject({
    pickedWith: [{ source: 'library', crop: false }],
    encoded: [{ size: { height: 1600 }, quality: 0.8 }],
  });
  await expect(fileExists('file:///moto.jpg')).resolves.toBe(false);
});

// Moving the clock by 20 s reaches the default limit of the timeout. The last case throws an
// ordinary error, whose own message must not reach the rider, so the fallback text appears.
test.each([
  ['gives nothing', () => null, /^Не удалось обработать фото/],
  ['gives no JPEG', () => btoa('PNG?'), /^Фото не является JPEG$/],
  ['takes too long', () => (passTime(20_000), base64(HEAD, PICTURE)), /слишком много времени/],
  ['fails', () => assert.fail('Bitmap too large'), /^otherwise$/],
])('tells the rider in their own words when the encoder %s', async (_, encode, text) => {
  setImages({ encode });
  const failure = await pickSharePhoto(() => true).catch((error: unknown) => error);
  expect(shareFailureText(failure, 'otherwise')).toMatch(text);
});

test('nobody gets a photo that they no longer wait for', async () => {
  let isOpen = true;
  setImages({
    // The editor closes while the photo is being encoded, so only the last check, after the work
    // is done, can turn the result into null.
    encode: () => {
      isOpen = false;
      return base64(HEAD, PICTURE);
    },
  });
  await expect(pickSharePhoto(() => isOpen)).resolves.toBeNull();
});
