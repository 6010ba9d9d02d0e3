import { createReadStream } from 'node:fs';
import { mkdir, open, readdir, rm, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';

/** The content of stored files; their names, owners and rights are rows in the database. */
export interface Files {
  /** Leaves nothing behind when it fails. */
  write(id: string, data: Buffer): Promise<void>;
  /** Whatever came before `pieces` failed stays. */
  append(id: string, pieces: AsyncIterable<Uint8Array>): Promise<void>;
  /** 0 when there is none. */
  size(id: string): Promise<number>;
  /** The bytes from `start` up to `end`, piece by piece: a film has no place in memory. */
  read(id: string, start: number, end: number): AsyncIterable<Uint8Array>;
  remove(ids: readonly string[]): Promise<void>;
  list(): Promise<string[]>;
}

export function memoryFiles(): Files {
  const contents = new Map<string, Uint8Array[]>();
  return {
    write: async (id, data) => void contents.set(id, [data]),
    async append(id, pieces) {
      const content = contents.get(id) ?? [];
      contents.set(id, content);
      for await (const piece of pieces) content.push(piece);
    },
    size: async (id) => (contents.get(id) ?? []).reduce((sum, { length }) => sum + length, 0),
    async *read(id, start, end) {
      let offset = 0;
      for (const piece of contents.get(id) ?? []) {
        yield piece.subarray(Math.max(start - offset, 0), Math.max(end - offset, 0));
        offset += piece.length;
      }
    },
    remove: async (ids) => ids.forEach((id) => contents.delete(id)),
    list: async () => [...contents.keys()],
  };
}

/** Ids come from the database, never from a request, so they make safe file names. */
export function folderFiles(folder: string): Files {
  const nameOf = (id: string) => path.join(folder, id);
  const ready = mkdir(folder, { recursive: true });
  return {
    async write(id, data) {
      await ready;
      try {
        await writeFile(nameOf(id), data);
      } catch (error) {
        await rm(nameOf(id), { force: true });
        throw error;
      }
    },
    async append(id, pieces) {
      await ready;
      const file = await open(nameOf(id), 'a');
      try {
        for await (const piece of pieces) await file.appendFile(piece);
      } finally {
        await file.close();
      }
    },
    size: (id) =>
      stat(nameOf(id)).then(
        ({ size }) => size,
        () => 0,
      ),
    async *read(id, start, end) {
      if (start < end) yield* createReadStream(nameOf(id), { start, end: end - 1 });
    },
    async remove(ids) {
      await Promise.all(ids.map((id) => rm(nameOf(id), { force: true })));
    },
    async list() {
      await ready;
      return readdir(folder);
    },
  };
}
