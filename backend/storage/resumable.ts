import { randomUUID } from 'node:crypto';

import type { PGlite } from '@electric-sql/pglite';
import { Hono, type Context } from 'hono';

import { callerOf, type Tokens } from '../auth/tokens';
import { HttpError } from '../http';
import type { Files } from './files';
import type { NewObject, Objects } from './objects';

const VERSION = { 'tus-resumable': '1.0.0' };
const MAX_SIZE = 1024 ** 3;

interface Upload {
  readonly id: string;
  readonly owner: string | null;
  readonly object: NewObject;
  readonly length: number;
  readonly received: number;
}

const refuse = (status: number, message: string) => new HttpError(status, { message }, VERSION);

/** `name base64, name base64`, as the protocol writes it. */
function readMetadata(header: string | undefined): ReadonlyMap<string, string> {
  return new Map(
    (header ?? '').split(',').map((pair) => {
      const [name = '', value = ''] = pair.trim().split(' ');
      return [name, Buffer.from(value, 'base64').toString('utf8')];
    }),
  );
}

/** Uploads that go on where they broke off: tus 1.0.0 with creation, termination and expiry of none. */
export function resumableRoutes(db: PGlite, files: Files, objects: Objects, tokens: Tokens): Hono {
  const app = new Hono();

  async function findUpload(c: Context): Promise<Upload> {
    const { claims } = await callerOf(tokens, c.req.raw);
    const { rows } = await db.query<Upload>(
      `select id, owner, object, length::float8 as length, received::float8 as received
       from storage.unfinished_uploads where id::text = $1 and owner is not distinct from $2`,
      [c.req.param('id'), claims.sub ?? null],
    );
    if (!rows[0]) throw refuse(404, 'The upload does not exist');
    return rows[0];
  }

  app.post('/', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const length = Number(c.req.header('upload-length'));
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
    await objects.check(caller, object, length);
    const id = randomUUID();
    await db.query(
      'insert into storage.unfinished_uploads (id, owner, object, length) values ($1, $2, $3, $4)',
      [id, caller.claims.sub ?? null, object, length],
    );
    const location = `${new URL(c.req.url).origin}/storage/v1/upload/resumable/${id}`;
    return c.body(null, 201, { ...VERSION, location });
  });

  app.on('HEAD', '/:id', async (c) => head(c));
  app.get('/:id', async (c) => head(c));
  async function head(c: Context): Promise<Response> {
    const { received, length } = await findUpload(c);
    return c.body(null, 200, {
      ...VERSION,
      'cache-control': 'no-store',
      'upload-offset': String(received),
      'upload-length': String(length),
    });
  }

  app.patch('/:id', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const upload = await findUpload(c);
    const data = Buffer.from(await c.req.raw.arrayBuffer());
    if (c.req.header('upload-offset') !== String(upload.received)) {
      throw refuse(409, 'Upload-Offset differs from what has arrived');
    }
    const received = upload.received + data.length;
    if (received > upload.length) throw refuse(413, 'More arrived than was announced');
    // Whoever moves the mark writes the piece: two senders can't both add theirs.
    const { rows } = await db.query(
      'update storage.unfinished_uploads set received = $2 where id = $1 and received = $3 returning id',
      [upload.id, received, upload.received],
    );
    if (rows.length === 0) throw refuse(409, 'Another request sends this piece');
    await files.append(upload.id, data);
    if (received === upload.length) {
      const whole = (await files.read(upload.id)) ?? Buffer.alloc(0);
      await forget(upload.id);
      if (whole.length !== upload.length) throw refuse(410, 'A piece was lost; begin anew');
      await objects.save(caller, upload.object, whole);
    }
    return c.body(null, 204, { ...VERSION, 'upload-offset': String(received) });
  });

  app.delete('/:id', async (c) => {
    await forget((await findUpload(c)).id);
    return c.body(null, 204, VERSION);
  });

  async function forget(id: string): Promise<void> {
    await db.query('delete from storage.unfinished_uploads where id = $1', [id]);
    await files.remove([id]);
  }

  return app;
}
