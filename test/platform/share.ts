/*
 * Collects what the app shares, texts and files in one list. `canShareFiles` answers a switch that
 * tests set; `shareFile` itself doesn't look at it and notes the item either way.
 */
import { inProcess } from '@/test/device';

export interface SharedItem {
  text?: string;
  uri?: string;
  title?: string;
  mimeType?: string;
  typeIdentifier?: string;
}

const state = inProcess('share', () => ({ items: [] as SharedItem[], canShareFiles: true }));

export async function shareText(message: string, title?: string): Promise<boolean> {
  state().items.push({ text: message, title });
  // Reports success each time, as if the rider had completed the share.
  return true;
}

export async function shareFile(
  uri: string,
  options: { mimeType: string; typeIdentifier: string; title: string },
): Promise<void> {
  state().items.push({ uri, ...options });
}

export async function canShareFiles(): Promise<boolean> {
  return state().canShareFiles;
}

/** What the share sheet was opened with, oldest first. */
export function sharedItems(): readonly SharedItem[] {
  return state().items;
}

export function setCanShareFiles(value: boolean): void {
  state().canShareFiles = value;
}
