import { Share } from 'react-native';
import * as Sharing from 'expo-sharing';

/** False when the rider closed the sheet without sharing. */
export async function shareText(message: string, title?: string): Promise<boolean> {
  const answer = await Share.share({ message, title });
  return answer.action === Share.sharedAction;
}

export async function shareFile(
  uri: string,
  options: { mimeType: string; title: string },
): Promise<void> {
  await Sharing.shareAsync(uri, { mimeType: options.mimeType, dialogTitle: options.title });
}

export function canShareFiles(): Promise<boolean> {
  return Sharing.isAvailableAsync();
}
