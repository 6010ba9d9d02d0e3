import type { FileEntry } from './files.types';

export type * from './files.types';

/** Folders of the page's own file system, which survives reloads. */
export const documentDirectory = 'file:///documents/';
export const cacheDirectory = 'file:///cache/';

const ROOT = 'velq-files';

/** The folder names of a URI below the root, and its last name. */
function pathOf(uri: string): { folders: string[]; name: string } {
  if (!uri.startsWith('file:///')) throw new Error(`Not a file of this app: ${uri}`);
  const names = uri.slice('file:///'.length).split('/').filter(Boolean);
  if (names.includes('..')) throw new Error(`Not a file of this app: ${uri}`);
  const name = names.pop();
  if (!name) throw new Error(`Not a file: ${uri}`);
  return { folders: names, name };
}

async function folderOf(names: string[], create: boolean): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of [ROOT, ...names]) folder = await folder.getDirectoryHandle(name, { create });
  return folder;
}

function isMissing(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NotFoundError';
}

async function fileOf(uri: string): Promise<File> {
  const { folders, name } = pathOf(uri);
  return (await (await folderOf(folders, false)).getFileHandle(name)).getFile();
}

async function write(uri: string, content: string | Blob | Uint8Array<ArrayBuffer>): Promise<void> {
  const { folders, name } = pathOf(uri);
  const handle = await (await folderOf(folders, true)).getFileHandle(name, { create: true });
  const stream = await handle.createWritable();
  await stream.write(content);
  await stream.close();
}

export async function readText(uri: string): Promise<string> {
  return (await fileOf(uri)).text();
}

export function writeText(uri: string, text: string): Promise<void> {
  return write(uri, text);
}

export async function readBase64(uri: string): Promise<string> {
  return blobToBase64(await readBlob(uri));
}

export function writeBase64(uri: string, base64: string): Promise<void> {
  return write(
    uri,
    Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)),
  );
}

/** Also reads pictures that the rider picked, which the browser gives addresses of its own. */
export async function readBlob(uri: string): Promise<Blob> {
  return uri.startsWith('file:') ? fileOf(uri) : (await fetch(uri)).blob();
}

export async function blobToBase64(blob: Blob): Promise<string> {
  const url = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
  return url.slice(url.indexOf(',') + 1);
}

export async function listFiles(directory: string): Promise<FileEntry[]> {
  const { folders, name } = pathOf(directory);
  try {
    const folder = await folderOf([...folders, name], false);
    const entries: FileEntry[] = [];
    for await (const handle of folder.values()) {
      if (handle.kind !== 'file') continue;
      const file = await (handle as FileSystemFileHandle).getFile();
      entries.push({
        uri: `${directory.replace(/\/?$/, '/')}${file.name}`,
        name: file.name,
        sizeBytes: file.size,
        modifiedAtMs: file.lastModified,
      });
    }
    return entries;
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}

export async function fileExists(uri: string): Promise<boolean> {
  try {
    await fileOf(uri);
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

export async function fileSize(uri: string): Promise<number> {
  try {
    return (await readBlob(uri)).size;
  } catch {
    return 0;
  }
}

export async function readBytes(
  uri: string,
  offset: number,
  length: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const part = (await readBlob(uri)).slice(offset, offset + length);
  return new Uint8Array(await part.arrayBuffer());
}

export async function formFile(uri: string, name: string, type: string): Promise<Blob> {
  return new File([await readBlob(uri)], name, { type });
}

/** Fails when the server refuses, and leaves no file then. */
export async function downloadFile(url: string, to: string): Promise<void> {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`Download refused: ${answer.status}`);
  await write(to, await answer.blob());
}

export async function copyFile(from: string, to: string): Promise<void> {
  await write(to, await readBlob(from));
}

export async function deletePath(uri: string): Promise<void> {
  const { folders, name } = pathOf(uri);
  try {
    await (await folderOf(folders, false)).removeEntry(name, { recursive: true });
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
}

/** The address under which an image component shows a picture of this file, until a reload. */
export async function pictureUri(uri: string): Promise<string> {
  return URL.createObjectURL(await readBlob(uri));
}
