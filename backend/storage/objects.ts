/*
 * Keeps each object as a database row and its bytes in `Files`, joined by the row's `version`,
 * which is the id of the file. Work on behalf of a caller goes through `run`, so the database
 * decides what that caller may do, while buckets and replaced versions are looked up without the
 * caller's rights. Saving writes the row first and completes the bytes or the upload in the same
 * transaction; files that are no longer needed go only after the database work has succeeded.
 */
import { randomUUID } from 'node:crypto';
import { ReadableStream as NodeStream } from 'node:stream/web';

import type { PGlite, Transaction } from '@electric-sql/pglite';

import { asCaller, SERVICE, type Caller } from '../database/caller';
import { fromStorageDatabase, notFound, storageError, tooLarge } from './errors';
import type { Files } from './files';

export interface StoredObject {
  readonly id: string;
  readonly bucket_id: string;
  readonly name: string;
  readonly version: string;
  readonly metadata: {
    readonly size: number;
    readonly mimetype: string;
    readonly cacheControl: string;
    readonly eTag: string;
  };
  readonly created_at: string;
  readonly updated_at: string;
}

export interface NewObject {
  readonly bucket: string;
  readonly name: string;
  readonly type: string;
  readonly cacheControl: string;
  readonly overwrite: boolean;
}

interface ObjectPlace {
  readonly bucket: string;
  readonly name: string;
}

export interface Objects {
  /** Fails unless the caller may store such an object; stores nothing. */
  check(caller: Caller, object: NewObject, size: number): Promise<void>;
  save(caller: Caller, object: NewObject, data: Buffer): Promise<StoredObject>;
  /** Makes an object of what a resumable upload has brought, and marks the upload as stored. */
  saveUpload(
    caller: Caller,
    object: NewObject,
    upload: { readonly id: string; readonly length: number },
  ): Promise<StoredObject>;
  /** The most that a file in this bucket can have. */
  sizeLimit(bucket: string): Promise<number>;
  /** The object if the caller may see it. */
  find(caller: Caller, bucket: string, name: string): Promise<StoredObject>;
  findPublic(bucket: string, name: string): Promise<StoredObject>;
  /** For links that were signed after a look at the caller's rights. */
  findSigned(bucket: string, name: string): Promise<StoredObject>;
  /** Gives an object another place; the file itself stays where it is. */
  move(caller: Caller, from: ObjectPlace, to: ObjectPlace): Promise<void>;
  remove(caller: Caller, bucket: string, names: readonly string[]): Promise<StoredObject[]>;
  list(
    caller: Caller,
    bucket: string,
    prefix: string,
    limit: number,
    offset: number,
  ): Promise<unknown>;
  /** The bytes from `start` up to `end`, by default all. */
  read(object: StoredObject, start?: number, end?: number): Promise<ReadableStream<Uint8Array>>;
}

/** For buckets that name no limit of their own. */
const MAX_SIZE = 50 * 1024 * 1024;

const OBJECT = `id, bucket_id, name, version, metadata, created_at, updated_at`;

/**
 * Printable ASCII from space to tilde. Empty text passes, line breaks and letters beyond ASCII
 * don't.
 */
const isHeaderText = (text: string) => /^[\x20-\x7e]*$/.test(text);

/** Undoes a transaction whose only purpose was to ask. */
class Undo extends Error {}

export function createObjects(db: PGlite, files: Files): Objects {
  // Errors thrown by `work` pass through here too. `check` relies on its `Undo` coming out as the
  // same object.
  async function run<Result>(caller: Caller, work: (tx: Transaction) => Promise<Result>) {
    try {
      return await asCaller(db, caller, work);
    } catch (error) {
      throw fromStorageDatabase(error);
    }
  }

  async function findBucket(id: string) {
    // The cast to float8 lets the limit arrive as a plain number that can be compared with a size.
    const { rows } = await db.query<{ limit: number; accepted: string[] | null }>(
      `select coalesce(file_size_limit, $2)::float8 as limit, allowed_mime_types as accepted
       from storage.buckets where id = $1`,
      [id, MAX_SIZE],
    );
    if (rows[0]) return rows[0];
    throw storageError(404, 'Bucket not found', 'Bucket not found');
  }

  async function assertAccepted(
    { bucket, type, cacheControl }: NewObject,
    size: number,
  ): Promise<void> {
    const { limit, accepted } = await findBucket(bucket);
    if (size > limit) throw tooLarge();
    // Both are sent as headers with every download.
    if (!isHeaderText(type) || !isHeaderText(cacheControl)) {
      throw storageError(400, 'invalid_request', 'Type or cache control is no header text');
    }
    const family = type.replace(/\/.*/, '/*');
    if (accepted && !accepted.includes(type) && !accepted.includes(family)) {
      throw storageError(415, 'invalid_mime_type', `mime type ${type} is not supported`);
    }
  }

  // Writes the row only, never the bytes. Without `overwrite` a taken name breaks the unique
  // constraint, which `run` turns into a 409. With it the row keeps its id and owner and gets a
  // new version, metadata and time.
  async function write(
    tx: Transaction,
    caller: Caller,
    object: NewObject,
    version: string,
    size: number,
  ): Promise<StoredObject> {
    const metadata = {
      size,
      mimetype: object.type,
      cacheControl: object.cacheControl,
      eTag: `"${version}"`,
    };
    // The subject fills two columns of different types, so the parameter is fixed as text first
    // and then cast to uuid for `owner`. A caller without a subject leaves both null.
    const { rows } = await tx.query<StoredObject>(
      `insert into storage.objects (bucket_id, name, owner, owner_id, version, metadata)
       values ($1, $2, $3::text::uuid, $3, $4, $5)
       ${
         object.overwrite
           ? `on conflict (bucket_id, name) do update
              set version = excluded.version, metadata = excluded.metadata, updated_at = now()`
           : ''
       }
       returning ${OBJECT}`,
      [object.bucket, object.name, caller.claims.sub ?? null, version, metadata],
    );
    return rows[0] as StoredObject;
  }

  /** `complete` runs in the same transaction, after the caller's right to the row is certain. */
  async function store(
    caller: Caller,
    object: NewObject,
    version: string,
    size: number,
    complete: (tx: Transaction) => Promise<void>,
  ): Promise<StoredObject> {
    await assertAccepted(object, size);
    // Read before the row changes, because afterwards the old version is known nowhere. A new name
    // gives an empty list.
    const { rows: replaced } = await db.query<{ version: string }>(
      'select version from storage.objects where bucket_id = $1 and name = $2',
      [object.bucket, object.name],
    );
    // If `complete` fails, the row is rolled back with it, so no object appears without its bytes.
    const saved = await run(caller, async (tx) => {
      const row = await write(tx, caller, object, version, size);
      await complete(tx);
      return row;
    });
    // Has to wait until the transaction is through: after a failure the old row still stands and
    // needs its file.
    await files.remove(replaced.map((old) => old.version));
    return saved;
  }

  // A missing object and one hidden from the caller give the same 404, so the answer doesn't
  // reveal which it was.
  async function findOne(caller: Caller, bucket: string, name: string): Promise<StoredObject> {
    const { rows } = await run(caller, (tx) =>
      tx.query<StoredObject>(
        `select ${OBJECT} from storage.objects where bucket_id = $1 and name = $2`,
        [bucket, name],
      ),
    );
    if (!rows[0]) throw notFound();
    return rows[0];
  }

  return {
    // Tries the real write and rolls it back, so the answer comes from the same rules that `save`
    // will meet. A taken name without `overwrite` is therefore refused here already.
    async check(caller, object, size) {
      await assertAccepted(object, size);
      try {
        await run(caller, async (tx) => {
          await write(tx, caller, object, randomUUID(), size);
          throw new Undo();
        });
      } catch (error) {
        // `Undo` means that the write went through; everything else is the refusal the caller
        // asked about.
        if (!(error instanceof Undo)) throw error;
      }
    },

    // Every save gets a fresh version, so new bytes never land in the file of an object that is
    // still being read.
    save: (caller, object, data) => {
      const version = randomUUID();
      return store(caller, object, version, data.length, () => files.write(version, data));
    },

    // The bytes stay where they are: either all of this happened, or nothing.
    saveUpload: (caller, object, { id, length }) =>
      store(caller, object, id, length, async (tx) => {
        // Drops the caller's role for the rest of the transaction. The row above was written with
        // the caller's rights; the mark below is set with those of the connection.
        await tx.exec('set local role none');
        await tx.query('update storage.unfinished_uploads set received = length where id = $1', [
          id,
        ]);
      }),

    sizeLimit: async (bucket) => (await findBucket(bucket)).limit,

    find: findOne,
    findSigned: (bucket, name) => findOne(SERVICE, bucket, name),

    async findPublic(bucket, name) {
      // Selects no columns, since only the number of rows matters. A private bucket looks the same
      // as a missing one.
      const { rows } = await db.query('select from storage.buckets where id = $1 and public', [
        bucket,
      ]);
      if (rows.length === 0) throw storageError(404, 'Bucket not found', 'Bucket not found');
      return findOne(SERVICE, bucket, name);
    },

    async move(caller, from, to) {
      // Answers an unknown destination with a 404 before anything is updated. A destination name
      // that is taken fails in the update and becomes a 409.
      await findBucket(to.bucket);
      const { rows } = await run(caller, (tx) =>
        tx.query(
          `update storage.objects set bucket_id = $3, name = $4, updated_at = now()
           where bucket_id = $1 and name = $2 returning id`,
          [from.bucket, from.name, to.bucket, to.name],
        ),
      );
      if (rows.length === 0) throw notFound();
    },

    async remove(caller, bucket, names) {
      // Only rows that were really deleted come back, and only their files go. Names that don't
      // exist or that the caller may not delete are left out without an error.
      const { rows } = await run(caller, (tx) =>
        tx.query<StoredObject>(
          `delete from storage.objects where bucket_id = $1 and name = any ($2) returning ${OBJECT}`,
          [bucket, names],
        ),
      );
      await files.remove(rows.map(({ version }) => version));
      return rows;
    },

    /** One level of folders, as the service pretends to have them. */
    async list(caller, bucket, prefix, limit, offset) {
      // With the prefix "trips", the objects "trips/a.jpg" and "trips/may/b.jpg" are listed as
      // "a.jpg" and "may"; the folder has null in all other columns and appears once, however much
      // it holds. The added slash keeps "trips2/c.jpg" out. An empty prefix stays empty and lists
      // the top of the bucket.
      const folder = prefix && !prefix.endsWith('/') ? `${prefix}/` : prefix;
      const { rows } = await run(caller, (tx) =>
        tx.query(
          `with inside as (
             select *, substr(name, length($2) + 1) as rest from storage.objects
             where bucket_id = $1 and starts_with(name, $2))
           select rest as name, id, updated_at, created_at, last_accessed_at, metadata
             from inside where rest not like '%/%'
           union all
           select distinct split_part(rest, '/', 1), null::uuid, null::timestamptz,
             null::timestamptz, null::timestamptz, null::jsonb
             from inside where rest like '%/%'
           order by name limit $3 offset $4`,
          [bucket, folder, limit, offset],
        ),
      );
      return rows;
    },

    async read({ version, metadata }, start = 0, end = metadata.size) {
      // Compares before the stream starts, while a 404 can still be sent. A missing file counts as
      // 0 bytes, so an empty object can be read even without one.
      if ((await files.size(version)) !== metadata.size) throw notFound();
      return NodeStream.from(files.read(version, start, end)) as ReadableStream<Uint8Array>;
    },
  };
}
