import { wallTime } from '@/lib/platform/clock';
import { cacheDirectory, deletePath, listFiles } from '@/lib/platform/files';

/*
 * Android's pickers, encoders and recorder give the app copies of its own and never delete them. The
 * app has taken what it needs of them soon after; a few films would fill a small phone.
 */

const PICKER = 'ImagePicker';
const FOLDERS = [PICKER, 'ImageManipulator', 'Audio'];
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

/**
 * What the camera has written since the app opened it; null when the rider took nothing. The picker
 * makes that file before all others, empty at first: later ones belong to another place of the app.
 */
export async function findTakenFile(openedAtMs: number): Promise<string | null> {
  if (Math.abs(wallTime() - openedAtMs) >= IN_USE_MS) return null;
  // Older phones know the time of a file in whole seconds.
  const since = Math.floor(openedAtMs / 1000) * 1000;
  const [file] = (await listFiles(`${cacheDirectory}${PICKER}/`))
    .filter(({ modifiedAtMs }) => (modifiedAtMs ?? 0) >= since)
    .sort((a, b) => a.modifiedAtMs! - b.modifiedAtMs!);
  return file && file.sizeBytes > 0 ? file.uri : null;
}
