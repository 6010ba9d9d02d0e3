import { appendFile, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';

/** The content of stored files; their names, owners and rights are rows in the database. */
export interface Files {
  write(id: string, data: Buffer): Promise<void>;
  append(id: string, data: Buffer): Promise<void>;
  /** Null when it is gone. */
  read(id: string): Promise<Buffer | null>;
  remove(ids: readonly string[]): Promise<void>;
}

export function memoryFiles(): Files {
  const contents = new Map<string, Buffer>();
  return {
    write: async (id, data) => void contents.set(id, data),
    append: async (id, data) =>
      void contents.set(id, Buffer.concat([contents.get(id) ?? Buffer.alloc(0), data])),
    read: async (id) => contents.get(id) ?? null,
    remove: async (ids) => ids.forEach((id) => contents.delete(id)),
  };
}

/** Ids come from the database, never from a request, so they make safe file names. */
export function folderFiles(folder: string): Files {
  const nameOf = (id: string) => path.join(folder, id);
  const ready = mkdir(folder, { recursive: true });
  return {
    async write(id, data) {
      await ready;
      await writeFile(nameOf(id), data);
    },
    async append(id, data) {
      await ready;
      await appendFile(nameOf(id), data);
    },
    read: (id) => readFile(nameOf(id)).catch(() => null),
    async remove(ids) {
      await Promise.all(ids.map((id) => rm(nameOf(id), { force: true })));
    },
  };
}
