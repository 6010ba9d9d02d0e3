import { Directory, File, FileMode, Paths } from 'expo-file-system';

import type { FileEntry } from './files.types';

export type * from './files.types';

/** Kept until the app is removed. Both folders end with a slash: file URIs are made by adding. */
export const documentDirectory = Paths.document.uri.replace(/\/?$/, '/');
/** The system may empty this one when space runs short. */
export const cacheDirectory = Paths.cache.uri.replace(/\/?$/, '/');

function prepared(uri: string): File {
  const file = new File(uri);
  file.create({ intermediates: true, overwrite: true });
  return file;
}

export function readText(uri: string): Promise<string> {
  return new File(uri).text();
}

/** Creates missing folders and replaces a file that exists, as all functions that write do. */
export async function writeText(uri: string, text: string): Promise<void> {
  prepared(uri).write(text);
}

export function readBase64(uri: string): Promise<string> {
  return new File(uri).base64();
}

export async function writeBase64(uri: string, base64: string): Promise<void> {
  prepared(uri).write(base64, { encoding: 'base64' });
}

/** The files of a folder, without those of its subfolders; none when there is no such folder. */
export async function listFiles(directory: string): Promise<FileEntry[]> {
  const folder = new Directory(directory);
  if (!folder.exists) return [];
  return folder
    .list()
    .filter((entry) => entry instanceof File)
    .map((file) => ({
      uri: file.uri,
      name: file.name,
      sizeBytes: file.size,
      modifiedAtMs: file.modificationTime,
    }));
}

export async function fileExists(uri: string): Promise<boolean> {
  return new File(uri).exists;
}

/** 0 when there is no such file. */
export async function fileSize(uri: string): Promise<number> {
  // Android answers null for a missing file, whatever the types say.
  return new File(uri).size || 0;
}

/** A part of a file, shorter at its end; the rest of a long one stays out of memory. */
export async function readBytes(
  uri: string,
  offset: number,
  length: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const file = new File(uri).open(FileMode.ReadOnly);
  try {
    file.offset = offset;
    return file.readBytes(length) as Uint8Array<ArrayBuffer>;
  } finally {
    file.close();
  }
}

/** A file for a form to upload; it is read when the form is sent. */
export async function formFile(uri: string, name: string, type: string): Promise<Blob> {
  // The phone's `fetch` takes any part that has these three.
  return { name, type, bytes: () => new File(uri).bytes() } as unknown as Blob;
}

/** Fails when the server refuses, and leaves no file then. */
export async function downloadFile(url: string, to: string): Promise<void> {
  const target = new File(to);
  target.parentDirectory.create({ intermediates: true, idempotent: true });
  await File.downloadFileAsync(url, target, { idempotent: true });
}

export async function copyFile(from: string, to: string): Promise<void> {
  const target = new File(to);
  target.parentDirectory.create({ intermediates: true, idempotent: true });
  await new File(from).copy(target, { overwrite: true });
}

/** Deletes a file, or a folder with all it holds. Nothing happens when there is neither. */
export async function deletePath(uri: string): Promise<void> {
  const { exists, isDirectory } = Paths.info(uri);
  if (exists) (isDirectory ? new Directory(uri) : new File(uri)).delete();
}

/** The address under which an image component shows a picture of this file. */
export async function pictureUri(uri: string): Promise<string> {
  return uri;
}
