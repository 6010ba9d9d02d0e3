import { callService, connect, type Project } from './phone/accounts';

interface AbandonedFolder {
  readonly bucket_id: string;
  /** Or the path of a single picture. */
  readonly folder: string;
}

type Bucket = ReturnType<ReturnType<typeof connect>['storage']['from']>;

const PAGE = 100;

/** Removes what is past its time, and files that nobody needs any more. Run it every hour or so. */
export async function runUpkeep(project: Project): Promise<void> {
  const service = connect(project);
  for (const step of (await callService(service, 'upkeep_steps')) as string[]) {
    await attempt(step, callService(service, 'run_upkeep', { p_step: step }));
  }
  for (const entry of (await callService(service, 'abandoned_folders')) as AbandonedFolder[]) {
    await attempt(entry.folder, removeAbandoned(service, entry));
  }
}

/** What fails keeps nothing else from its turn. */
async function attempt(name: string, work: Promise<unknown>): Promise<void> {
  await work.catch((error: Error) => console.error(`[Upkeep] ${name}:`, error.message));
}

async function removeAbandoned(
  service: ReturnType<typeof connect>,
  { bucket_id: bucket, folder }: AbandonedFolder,
): Promise<void> {
  const files = service.storage.from(bucket);
  await (folder.includes('/') ? removeFiles(files, [folder]) : emptyFolder(files, folder));
  await callService(service, 'forget_abandoned_folder', { p_bucket: bucket, p_folder: folder });
}

/** Answers how many there were. */
async function removeFiles(files: Bucket, names: string[]): Promise<number> {
  const { data, error } = await files.remove(names);
  if (error) throw error;
  return data.length;
}

async function emptyFolder(files: Bucket, folder: string): Promise<void> {
  for (;;) {
    const { data: found, error } = await files.list(folder, { limit: PAGE });
    if (error) throw error;
    if (found.length === 0) return;
    const names: string[] = [];
    for (const { id, name } of found) {
      // A folder inside has no id: it is there as long as its files are.
      if (id) names.push(`${folder}/${name}`);
      else await emptyFolder(files, `${folder}/${name}`);
    }
    if (names.length === 0) continue;
    if ((await removeFiles(files, names)) === 0) throw new Error(`Files in ${folder} stay`);
  }
}
