import { wallTime } from '@/lib/platform/clock';
import { cacheDirectory, deletePath, listFiles } from '@/lib/platform/files';

/*
 * Android's pickers, encoders and recorder give the app copies of its own and never delete them. The
 * app has taken what it needs of them soon after; a few films would fill a small phone.
 */

const FOLDERS = ['ImagePicker', 'ImageManipulator', 'Audio'];
const IN_USE_MS = 3_600_000;

/** Never fails: what can't be deleted now goes another time. */
export async function deletePickedFiles(unusedForMs = IN_USE_MS): Promise<void> {
  for (const folder of FOLDERS) {
    const files = await listFiles(`${cacheDirectory}${folder}/`).catch(() => []);
    for (const { uri, modifiedAtMs } of files) {
      // A clock that was set back makes them look new for long.
      const ageMs = Math.abs(wallTime() - (modifiedAtMs ?? 0));
      if (ageMs >= unusedForMs) await deletePath(uri).catch(() => undefined);
    }
  }
}
