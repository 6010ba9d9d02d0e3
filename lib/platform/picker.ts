import type { ImagePickerAsset, ImagePickerResult } from 'expo-image-picker';

import { deletePickedFiles } from './pickedFiles';

/*
 * Android may throw the app's window away behind a picker and make a new one when the rider comes
 * back. That picker never answers, and the next call is refused as if the rider had left at once.
 */

/** Each gives up a picker that is open. */
const open = new Set<() => void>();
let isNextRefused = false;

/** For each new window of the app. */
export function giveUpLostPickers(): void {
  isNextRefused ||= open.size > 0;
  for (const giveUp of open) giveUp();
}

async function ask(launch: () => Promise<ImagePickerResult>): Promise<ImagePickerResult> {
  const mayBeRefused = isNextRefused;
  const answer = await launch();
  isNextRefused = false;
  return mayBeRefused && answer.canceled ? launch() : answer;
}

/** What the rider picks, nothing when they leave; null when the answer is lost with its window. */
export async function openPicker(
  launch: () => Promise<ImagePickerResult>,
): Promise<ImagePickerAsset[] | null> {
  void deletePickedFiles();
  let giveUp = () => {};
  const lost = new Promise<null>((resolve) => (giveUp = () => resolve(null)));
  open.add(giveUp);
  try {
    const answer = await Promise.race([ask(launch), lost]);
    return answer && (answer.assets ?? []);
  } finally {
    open.delete(giveUp);
  }
}
