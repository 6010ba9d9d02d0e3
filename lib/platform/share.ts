import { Share } from 'react-native';
import * as Sharing from 'expo-sharing';

export interface ShareFileOptions {
  mimeType: string;
  /** The same in the words of Apple's systems. */
  typeIdentifier: string;
  title: string;
}

/** False when the rider closed the sheet without sharing. */
export async function shareText(message: string, title?: string): Promise<boolean> {
  const answer = await Share.share({ message, title });
  return answer.action === Share.sharedAction;
}

export async function shareFile(
  uri: string,
  { mimeType, typeIdentifier, title }: ShareFileOptions,
): Promise<void> {
  await Sharing.shareAsync(uri, { mimeType, UTI: typeIdentifier, dialogTitle: title });
}

export function canShareFiles(): Promise<boolean> {
  return Sharing.isAvailableAsync();
}
