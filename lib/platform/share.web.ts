import { showAlert } from './alerts';
import { readBlob } from './files';

function isAborted(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'AbortError';
}

/** False when the rider closed the sheet without sharing. */
export async function shareText(message: string, title?: string): Promise<boolean> {
  if (typeof navigator.share !== 'function') {
    await navigator.clipboard.writeText(message);
    showAlert('Текст скопирован', 'Вставьте его в сообщение.');
    return true;
  }
  try {
    await navigator.share({ text: message, title });
    return true;
  } catch (error) {
    if (isAborted(error)) return false;
    throw error;
  }
}

/** The rider gets the file as a download: browsers share only few kinds of files. */
export async function shareFile(
  uri: string,
  options: { mimeType: string; typeIdentifier: string; title: string },
): Promise<void> {
  const url = URL.createObjectURL(new Blob([await readBlob(uri)], { type: options.mimeType }));
  const link = document.createElement('a');
  link.href = url;
  link.download = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
  link.click();
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

export async function canShareFiles(): Promise<boolean> {
  return true;
}
