import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { PickedMedia } from '@/lib/platform/media';
import { resetDevice } from '@/test/device';
import * as files from '@/test/platform/files';
import { imageLog } from '@/test/platform/images';
import { setMedia } from '@/test/platform/media';

import { pickAttachments } from './pickAttachments';

const OWNER = '5eed0000-0000-4000-8000-000000000001';
const MIB = 1024 * 1024;

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity(OWNER);
});

/** The encoder's double leaves its result beside the original. */
async function pick(...media: (Partial<PickedMedia> & { mib?: number })[]) {
  const picked = media.map(({ mib: _, ...item }, at): PickedMedia => ({
    uri: `file:///picked/${at}`,
    kind: 'image',
    mime: null,
    width: 4000,
    durationMs: 0,
    ...item,
  }));
  for (const [at, { uri, kind }] of picked.entries()) {
    const bytes = Buffer.alloc((media[at]!.mib ?? 0.001) * MIB).toString('base64');
    await files.writeBase64(kind === 'image' ? `${uri}.jpg` : uri, bytes);
  }
  setMedia({ picked });
  return pickAttachments(OWNER, 'library');
}

test('photos are made smaller, videos stay as they are', async () => {
  const attached = await pick(
    {},
    { width: 1200 },
    { kind: 'video', uri: 'file:///picked/ride.MOV?x=1' },
    { kind: 'video', mime: 'video/webm' },
  );
  expect(imageLog().encoded.map(({ size, quality }) => [size, quality])).toEqual([
    [{ width: 2560 }, 0.85],
    [{}, 0.85],
  ]);
  expect(attached.map(({ kind, mime, state }) => [kind, mime, state])).toEqual([
    ['image', 'image/jpeg', 'local'],
    ['image', 'image/jpeg', 'local'],
    ['video', 'video/quicktime', 'local'],
    ['video', 'video/webm', 'local'],
  ]);
});

test.each([
  ['a long video', { kind: 'video', durationMs: 120_001 }, 'Видео должно быть не длиннее 2 минут.'],
  ['a heavy photo', { mib: 21 }, 'media_too_large'],
] as const)('%s is refused, and no copy of its neighbour stays', async (_what, media, reason) => {
  const copy = jest.spyOn(files, 'copyFile');
  await expect(pick({}, media)).rejects.toThrow(reason);
  expect(copy).toHaveBeenCalledTimes(1);
  expect(await files.fileExists(copy.mock.calls[0]![1])).toBe(false);
  copy.mockRestore();
});

test('an album has a limit of its own', async () => {
  const size = jest.spyOn(files, 'fileSize').mockResolvedValue(70 * MIB);
  await expect(pick(...Array(3).fill({ kind: 'video' }))).rejects.toThrow(
    'Вложения не должны превышать 200 МБ.',
  );
  size.mockRestore();
});
