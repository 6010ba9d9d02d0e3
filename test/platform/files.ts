/*
 * Keeps a file system in a map from full URI to bytes and modification time. Folders don't exist
 * by themselves: they are prefixes of the stored URIs, which listing and deleting compare. Reads
 * go through `stored`, which throws for an unknown URI, and content enters through `write`, which
 * replaces the whole entry and stamps it with the present time.
 */
import type { FileEntry } from '@/lib/platform/files';
import { onDevice } from '@/test/device';

export const documentDirectory = 'file:///documents/';
export const cacheDirectory = 'file:///cache/';

interface StoredFile {
  bytes: Buffer;
  modifiedAtMs: number;
}

const files = onDevice('files', () => new Map<string, StoredFile>());

function stored(uri: string): StoredFile {
  const file = files().get(uri);
  if (!file) throw new Error(`No such file: ${uri}`);
  return file;
}

function write(uri: string, bytes: Buffer): void {
  files().set(uri, { bytes, modifiedAtMs: Date.now() });
}

export async function readText(uri: string): Promise<string> {
  return stored(uri).bytes.toString('utf8');
}

export async function writeText(uri: string, text: string): Promise<void> {
  write(uri, Buffer.from(text, 'utf8'));
}

export async function readBase64(uri: string): Promise<string> {
  return stored(uri).bytes.toString('base64');
}

export async function writeBase64(uri: string, base64: string): Promise<void> {
  write(uri, Buffer.from(base64, 'base64'));
}

export async function listFiles(directory: string): Promise<FileEntry[]> {
  // Ends the folder in exactly one slash, so "a" and "a/" list the same. With "a/", the file
  // "a/b.txt" is listed as "b.txt", while "a/c/d.txt" is left out because "c/d.txt" still has a
  // slash.
  const folder = directory.replace(/\/?$/, '/');
  return [...files()]
    .filter(([uri]) => uri.startsWith(folder) && !uri.slice(folder.length).includes('/'))
    .map(([uri, { bytes, modifiedAtMs }]) => ({
      uri,
      name: uri.slice(folder.length),
      sizeBytes: bytes.length,
      modifiedAtMs,
    }));
}

export async function fileExists(uri: string): Promise<boolean> {
  return files().has(uri);
}

export async function fileSize(uri: string): Promise<number> {
  // A missing file counts as 0 bytes, just like an empty one; `fileExists` tells them apart.
  return files().get(uri)?.bytes.length ?? 0;
}

export async function readBytes(
  uri: string,
  offset: number,
  length: number,
): Promise<Uint8Array<ArrayBuffer>> {
  // `subarray` stops at the end of the file: offset 8 and length 5 in a 10-byte file give 2 bytes.
  // The new array copies them, so a caller can't change the stored file.
  return new Uint8Array(stored(uri).bytes.subarray(offset, offset + length));
}

export async function formFile(uri: string, name: string, type: string): Promise<Blob> {
  return new File([new Uint8Array(stored(uri).bytes)], name, { type });
}

export async function downloadFile(url: string, to: string): Promise<void> {
  const answer = await fetch(url);
  // Checked before the write, so a refused download leaves an earlier file at `to` as it was.
  if (!answer.ok) throw new Error(`Download refused: ${answer.status}`);
  write(to, Buffer.from(await answer.arrayBuffer()));
}

export async function copyFile(from: string, to: string): Promise<void> {
  // Both entries share one buffer, which holds as long as writes replace entries and don't change
  // bytes in place.
  write(to, stored(from).bytes);
}

export async function deletePath(uri: string): Promise<void> {
  // The slash keeps neighbours apart: deleting "a" takes "a" and "a/b.txt" but not "ab.txt". A URI
  // that matches nothing is no error.
  const folder = uri.replace(/\/?$/, '/');
  for (const path of [...files().keys()]) {
    if (path === uri || path.startsWith(folder)) files().delete(path);
  }
}

export async function pictureUri(uri: string): Promise<string> {
  return uri;
}

/** Makes a file look older, for rules about age. */
export function setModifiedAt(uri: string, modifiedAtMs: number): void {
  // Lasts until the next write to the URI, which makes a new entry with a new time.
  stored(uri).modifiedAtMs = modifiedAtMs;
}
