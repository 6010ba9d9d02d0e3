import { resetDevice } from '@/test/device';
import { wallTime } from '@/test/platform/clock';
import { cacheDirectory, listFiles, setModifiedAt, writeText } from '@/test/platform/files';
import { setCanShareFiles, sharedItems } from '@/test/platform/share';

import { pngDataUri, shareRidePng } from './shareImage';

const PNG = 'iVBORw0KGgoAAAANSUhEUg==';
const FOLDER = `${cacheDirectory}ride-share/`;

beforeEach(resetDevice);

it('shares the picture and clears away those of days before', async () => {
  for (const name of ['old.png', 'new.png', 'old.txt']) await writeText(FOLDER + name, '');
  // One millisecond past the day for which pictures are kept. The text file is just as old but
  // stays, since only names ending in .png are deleted.
  for (const name of ['old.png', 'old.txt']) setModifiedAt(FOLDER + name, wallTime() - 86_400_001);
  await shareRidePng(`data:image/png;base64,${PNG}`, () => true);
  const [item] = sharedItems();
  expect(item).toMatchObject({
    mimeType: 'image/png',
    typeIdentifier: 'public.png',
    title: 'Поделиться заездом',
  });
  expect(item?.uri).toMatch(/\/ride-share\/velq-ride-[0-9a-f-]{36}\.png$/);
  const left = (await listFiles(FOLDER)).map(({ uri }) => uri);
  expect(left.sort()).toEqual([`${FOLDER}new.png`, `${FOLDER}old.txt`, item?.uri].sort());
});

it('leaves nothing behind when the editor was closed meanwhile', async () => {
  let answers = 0;
  // The third question comes after the file was written, so this reaches the branch that deletes
  // it again.
  await shareRidePng(PNG, () => (answers += 1) < 3);
  expect(sharedItems()).toEqual([]);
  expect(await listFiles(FOLDER)).toEqual([]);
});

it('refuses what is no picture, and a device that cannot share', async () => {
  // The first text doesn't start like a PNG; the second does, but has characters outside Base64.
  for (const text of ['/9j/4AAQSkZJRg==', `${PNG}<svg>`]) {
    expect(() => pngDataUri(text)).toThrow('Не удалось получить изображение карты');
  }
  setCanShareFiles(false);
  await expect(shareRidePng(PNG, () => true)).rejects.toThrow('недоступна на этом устройстве');
});
