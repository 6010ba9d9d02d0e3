import { resetDevice } from '@/test/device';
import { wallTime } from '@/test/platform/clock';
import { cacheDirectory, fileExists, setModifiedAt, writeText } from '@/test/platform/files';

import { deletePickedFiles } from './pickedFiles';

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
