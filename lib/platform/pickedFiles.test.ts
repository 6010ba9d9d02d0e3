import { resetDevice } from '@/test/device';
import { wallTime } from '@/test/platform/clock';
import { cacheDirectory, fileExists, setModifiedAt, writeText } from '@/test/platform/files';

import { deletePickedFiles, findTakenFile } from './pickedFiles';

beforeEach(resetDevice);

test('clears away what riders picked an hour ago, and nothing that is still being copied', async () => {
  const film = `${cacheDirectory}ImagePicker/film.mp4`;
  const voice = `${cacheDirectory}Audio/recording.m4a`;
  const picture = `${cacheDirectory}ride-share/ride.png`;
  for (const file of [film, voice, picture]) {
    await writeText(file, 'bytes');
    setModifiedAt(file, wallTime() - (file === voice ? 3_500_000 : 3_600_000));
  }
  const left = () => Promise.all([film, voice, picture].map(fileExists));

  await deletePickedFiles();
  expect(await left()).toEqual([false, true, true]);
  await deletePickedFiles(0);
  expect(await left()).toEqual([false, false, true]);
});

test.each([
  ['a photo', 'photo', 60_000, 'photo.jpg'],
  ['nothing, and a photo for another place later', '', 60_000, null],
  ['a photo long ago', 'photo', 3_600_000, null],
])('finds what the camera took behind the app: %s', async (_what, bytes, ageMs, found) => {
  const openedAt = wallTime() - ageMs;
  const folder = `${cacheDirectory}ImagePicker/`;
  for (const [name, content, at] of [
    ['before.jpg', 'photo', -5000],
    ['photo.jpg', bytes, 5000],
    ['later.jpg', 'photo', 30_000],
  ] as const) {
    await writeText(folder + name, content);
    setModifiedAt(folder + name, openedAt + at);
  }
  expect(await findTakenFile(openedAt)).toBe(found && folder + found);
});
