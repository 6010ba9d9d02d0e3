/*
 * Takes a file in as many requests as it needs. A row remembers what the upload is to become, and
 * the length of its file tells how far it has come. POST checks the rights and creates the row;
 * the other routes go through `withUpload`, which gives each upload to one request at a time.
 * `settle` turns a complete file into an object, under the upload's own id as version.
 */
import { randomUUID } from 'node:crypto';

import type { PGlite } from '@electric-sql/pglite';
import { Hono, type Context } from 'hono';

import { callerOf, type Tokens } from '../auth/tokens';
import { HttpError } from '../http';
import type { Files } from './files';
import type { NewObject, Objects } from './objects';
import { createTurns } from './turns';

const VERSION = { 'tus-resumable': '1.0.0' };
/**
 * 1 GiB for any upload; the limit of the bucket is checked besides.
 */
const MAX_SIZE = 1024 ** 3;

interface Upload {
  readonly id: string;
  readonly object: NewObject;
  readonly length: number;
  /** All bytes are there and the object exists. Until then only the bytes tell how many came. */
  readonly stored: boolean;
}

const refuse = (status: number, message: string) => new HttpError(status, { message }, VERSION);

/** `name base64, name base64`, as the protocol writes it. */
function readMetadata(header: string | undefined): ReadonlyMap<string, string> {
  return new Map(
    (header ?? '').split(',').map((pair) => {
      // "bucketName YXZhdGFycw==" becomes bucketName with the value "avatars". A key without a
      // value gets empty text.
      const [name = '', value = ''] = pair.trim().split(' ');
      return [name, Buffer.from(value, 'base64').toString('utf8')];
    }),
  );
}

type Body = ReadableStreamDefaultReader<Uint8Array>;

/** The body as it comes, at most `room` bytes. A phone that loses its network ends it early. */
async function* piecesOf(body: Body, room: number): AsyncGenerator<Uint8Array> {
  let left = room;
  for (;;) {
    // A read that fails counts as the end, so the pieces before it are kept and the client can go
    // on from there.
    const { done, value } = await body.read().catch(() => ({ done: true, value: undefined }));
    if (done || !value) return;
    left -= value.length;
    // The piece that goes too far is dropped whole. With room for 10 bytes and two pieces of 6,
    // `left` falls to 4 and then to -2: the first 6 bytes stay.
    if (left < 0) throw refuse(413, 'More arrived than was announced');
    yield value;
  }
}

/** Uploads that go on where they broke off: tus 1.0.0 with creation and termination. */
export function resumableRoutes(db: PGlite, files: Files, objects: Objects, tokens: Tokens): Hono {
  const app = new Hono();
  const turns = createTurns();

  async function findUpload(c: Context): Promise<Upload> {
    const { claims } = await callerOf(tokens, c.req.raw);
    // The id is compared as text, so one that is no uuid finds nothing instead of failing in the
    // database. `is not distinct from` lets null match null, which finds uploads begun without a
    // subject.
    const { rows } = await db.query<Upload>(
      `select id, object, length::float8 as length, received = length as stored
       from storage.unfinished_uploads where id::text = $1 and owner is not distinct from $2`,
      [c.req.param('id'), claims.sub ?? null],
    );
    if (!rows[0]) throw refuse(404, 'The upload does not exist');
    return rows[0];
  }

  /** Works on an upload while no other request does. */
  async function withUpload<Result>(
    c: Context,
    work: (upload: Upload) => Promise<Result>,
    stop?: () => void,
  ): Promise<Result> {
    // Looked up twice: first to refuse strangers before they queue, then again once the turn has
    // come, because the request before may have stored or deleted the upload.
    const { id } = await findUpload(c);
    return turns.take(id, async () => work(await findUpload(c)), stop);
  }

  /** How many bytes are there. Once they are all, the object exists as well: that is a promise. */
  async function settle(c: Context, upload: Upload): Promise<number> {
    // The file is not measured any more, since by now it belongs to the object and can go away
    // with it.
    if (upload.stored) return upload.length;
    const offset = await files.size(upload.id);
    // Also reached when all bytes came earlier but saving failed: the next GET or PATCH tries
    // again. If it fails once more, the error goes out instead of a full offset.
    if (offset === upload.length) {
      await objects.saveUpload(await callerOf(tokens, c.req.raw), upload.object, upload);
    }
    return offset;
  }

  // Rights, type and size are settled before the first byte is sent. The description of the object
  // goes into the row, so later requests need only the id and the same caller.
  app.post('/', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const length = Number(c.req.header('upload-length') ?? NaN);
    if (!Number.isInteger(length) || length < 0) throw refuse(400, 'Upload-Length is missing');
    if (length > MAX_SIZE) throw refuse(413, 'Maximum size exceeded');
    const metadata = readMetadata(c.req.header('upload-metadata'));
    const object: NewObject = {
      bucket: metadata.get('bucketName') ?? '',
      name: metadata.get('objectName') ?? '',
      type: metadata.get('contentType') ?? 'application/octet-stream',
      cacheControl: `max-age=${metadata.get('cacheControl') ?? '3600'}`,
      overwrite: c.req.header('x-upsert') === 'true',
    };
    // Nothing more will come for an empty file.
    if (length === 0) await objects.save(caller, object, Buffer.alloc(0));
    else await objects.check(caller, object, length);
    const id = randomUUID();
    await db.query(
      'insert into storage.unfinished_uploads (id, owner, object, length) values ($1, $2, $3, $4)',
      [id, caller.claims.sub ?? null, object, length],
    );
    const location = `${new URL(c.req.url).origin}/storage/v1/upload/resumable/${id}`;
    return c.body(null, 201, { ...VERSION, location });
  });

  // Hono answers HEAD here as well.
  app.get('/:id', (c) =>
    withUpload(c, async (upload) =>
      c.body(null, 200, {
        ...VERSION,
        'cache-control': 'no-store',
        'upload-offset': String(await settle(c, upload)),
        'upload-length': String(upload.length),
      }),
    ),
  );

  app.patch('/:id', async (c) => {
    // Taken before the wait for a turn, because the stop callback below needs the reader to cancel
    // the body.
    const body = c.req.raw.body?.getReader() as Body | undefined;
    return withUpload(
      c,
      async (upload) => {
        let offset = await settle(c, upload);
        // Pieces are only ever added at the end, so a client that counts differently would repeat
        // bytes or leave a gap.
        if (c.req.header('upload-offset') !== String(offset)) {
          throw refuse(409, 'Upload-Offset differs from what has arrived');
        }
        if (body && offset < upload.length) {
          await files.append(upload.id, piecesOf(body, upload.length - offset));
          // Counts again instead of trusting the announced length: after a broken connection the
          // answer names what really arrived.
          offset = await settle(c, upload);
        }
        return c.body(null, 204, { ...VERSION, 'upload-offset': String(offset) });
      },
      () => void body?.cancel().catch(() => {}),
    );
  });

  app.delete('/:id', (c) =>
    withUpload(c, async ({ id, stored }) => {
      await db.query('delete from storage.unfinished_uploads where id = $1', [id]);
      // The file of a stored upload is the object's file, so then only the row goes.
      if (!stored) await files.remove([id]);
      return c.body(null, 204, VERSION);
    }),
  );

  return app;
}
