import { callService, connect, type Project } from './phone/accounts';

interface AbandonedFolder {
  readonly bucket_id: string;
  readonly folder: string;
}

const PAGE = 100;

/** Removes what is past its time, and the files of deleted accounts. Run it every hour or so. */
export async function runUpkeep(project: Project): Promise<void> {
  const service = connect(project);
  const folders = (await callService(service, 'run_upkeep')) as AbandonedFolder[];
  for (const { bucket_id: bucket, folder } of folders) {
    const files = service.storage.from(bucket);
    for (;;) {
      const { data: found, error: listError } = await files.list(folder, { limit: PAGE });
      if (listError) throw listError;
      if (found.length === 0) break;
      const removal = await files.remove(found.map(({ name }) => `${folder}/${name}`));
      if (removal.error) throw removal.error;
      if (removal.data.length === 0) throw new Error(`Files in ${bucket}/${folder} stay`);
    }
    await callService(service, 'forget_abandoned_folder', { p_bucket: bucket, p_folder: folder });
  }
}
