import { supabase } from '@/lib/backend/client';
import { startTestBackend } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { imageLog, setImages } from '@/test/platform/images';

import { pickRiderPhoto, uploadRiderPhoto } from './riderPhoto';

/** The smallest thing that passes for a JPEG, padded to a size. */
function jpeg(length = 20): string {
  const bytes = Buffer.alloc(length, 0x11);
  bytes.set([0xff, 0xd8, 0xff, 0xda]);
  bytes.set([0xff, 0xd9], length - 2);
  return bytes.toString('base64');
}

beforeEach(resetDevice);

test('a tall picture becomes a small avatar', async () => {
  setImages({ picked: { uri: 'moto', width: 3000, height: 4000 }, encode: () => jpeg() });
  await expect(pickRiderPhoto('avatar')).resolves.toHaveLength(20);
  expect(imageLog()).toMatchObject({
    pickedWith: [{ source: 'library', crop: true }],
    encoded: [{ uri: 'moto', size: { height: 512 }, quality: 0.8 }],
  });
});

test('a small picture is measured when need be and keeps its size', async () => {
  setImages({
    picked: { uri: 'moto', width: 0, height: 0 },
    sizes: new Map([['moto', { width: 400, height: 300 }]]),
    encode: () => jpeg(),
  });
  await pickRiderPhoto();
  expect(imageLog().encoded).toEqual([{ uri: 'moto', size: {}, quality: 0.8 }]);
});

test('a guide photo shrinks until it fits, three times at most', async () => {
  const picked = { uri: 'moto', width: 4000, height: 3000 };
  setImages({ picked, encode: ({ size }) => jpeg(size.width === 768 ? 614_400 : 614_401) });
  await expect(pickRiderPhoto('guide')).resolves.toHaveLength(614_400);
  setImages({ picked, encode: () => jpeg(614_401) });
  await expect(pickRiderPhoto('guide')).rejects.toThrow('Не удалось уменьшить фото');
  expect(imageLog().encoded).toHaveLength(6);
});

test('an HDR photo is its picture, without the second image that Android saves behind it', async () => {
  const segment = (code: number) => [0xff, code, 0, 4, 0xff, 0xd9];
  const image = (head: number[], data: number[]) =>
    Buffer.from([0xff, 0xd8, ...head, ...segment(0xda), ...data, 0xff, 0xd9]);
  const picture = image(segment(0xdb), [0x11, 0xff, 0, 0xd9, 0xff, 0xd0, 0x11]);
  const file = Buffer.concat([picture, image(segment(0xe1), [0x22])]);
  const picked = { uri: 'moto', width: 400, height: 300 };
  setImages({ picked, encode: () => file.toString('base64') });
  await expect(pickRiderPhoto()).resolves.toEqual(Uint8Array.from(picture));
});

test('says what is wrong, and nothing when the rider changed their mind', async () => {
  setImages({ picked: null });
  await expect(pickRiderPhoto()).resolves.toBeNull();
  setImages({ picked: { uri: 'moto', width: 0, height: 0 } });
  await expect(pickRiderPhoto()).rejects.toThrow('Не удалось определить размер фото');
  setImages({ picked: { uri: 'moto', width: 9, height: 9 }, encode: () => null });
  await expect(pickRiderPhoto()).rejects.toThrow('Не удалось обработать фото');
  setImages({
    picked: { uri: 'moto', width: 9, height: 9 },
    encode: () => {
      throw new Error('Could not load the image');
    },
  });
  await expect(pickRiderPhoto()).rejects.toThrow('Не удалось обработать фото');
});

test('stores a photo where everyone can see it, in the own folder only', async () => {
  const backend = await startTestBackend();
  const [misha, olga] = [await backend.createRider('Миша'), await backend.createRider('Ольга')];
  await supabase.auth.setSession(misha.session);
  const photo = Buffer.from(jpeg(), 'base64');
  const address = await uploadRiderPhoto(misha.id, photo);
  const stored = await backend.fetch(address);
  expect(address).toMatch(new RegExp(`/rider-photos/${misha.id}/[0-9a-f-]{36}\\.jpg$`));
  expect(stored.headers.get('content-type')).toBe('image/jpeg');
  expect(Buffer.from(await stored.arrayBuffer())).toEqual(photo);
  await expect(uploadRiderPhoto(olga.id, photo)).rejects.toThrow('Аккаунт изменился');
  await backend.close();
});
