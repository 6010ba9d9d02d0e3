import { deletePath, documentDirectory } from '@/lib/platform/files';

/** Deletes the photos that the account attached to messages to support. */
export function purgeSupportPhotos(owner: string): Promise<void> {
  return deletePath(`${documentDirectory}support/${owner}`);
}
