import { Hono, type Context } from 'hono';

import { callerOf, type Tokens } from '../auth/tokens';
import { isRecord, limitBody, readJson } from '../http';
import { storageError, tooLarge } from './errors';
import type { NewObject, Objects, StoredObject } from './objects';
import { createThumbnails, readThumbnail, type Thumbnail } from './thumbnails';

const MAX_JSON_BYTES = 1024 * 1024;
/** What a form adds to the file in it. */
const FORM_BYTES = 16 * 1024;
/** A file that comes at once waits in memory; longer ones take a resumable upload. */
const MOST_AT_ONCE = 6 * 1024 * 1024;

/**
 * `decodeURIComponent` throws on a broken escape such as "%zz"; that is the client's mistake and
 * gets a 400.
 */
function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    throw storageError(400, 'InvalidKey', `Invalid key: ${part}`);
  }
}

/** Everything after the prefix: `/<bucket>/<name with slashes>`. */
function target(c: Context, prefix: string): { bucket: string; name: string } {
  const { pathname } = new URL(c.req.url);
  const rest = pathname.slice(pathname.indexOf(prefix) + prefix.length).replace(/^\//, '');
  // With the prefix "/object", ".../object/photos/a%20b/c.jpg" gives the bucket "photos" and the
  // name "a b/c.jpg". Splitting comes before decoding, so an escaped slash can't move the border
  // between bucket and name.
  const [bucket = '', ...name] = rest.split('/').map(decode);
  return { bucket, name: name.join('/') };
}

async function readUpload(
  c: Context,
): Promise<Omit<NewObject, 'bucket' | 'name'> & { data: Buffer }> {
  const { headers } = c.req.raw;
  // PUT always replaces; POST does so only when the header asks for it.
  const overwrite = c.req.method === 'PUT' || headers.get('x-upsert') === 'true';
  const type = headers.get('content-type') ?? 'application/octet-stream';
  if (!type.startsWith('multipart/form-data')) {
    return {
      overwrite,
      type,
      cacheControl: headers.get('cache-control') ?? 'no-cache',
      data: Buffer.from(await c.req.raw.arrayBuffer()),
    };
  }
  const form = await c.req.parseBody().catch(() => {
    throw storageError(400, 'invalid_request', 'The form is broken');
  });
  // The first file counts, whatever its field is called.
  const file = Object.values(form).find((value) => value instanceof File);
  if (!(file instanceof File)) {
    throw storageError(400, 'invalid_request', 'The form holds no file');
  }
  // A form gives the cache time as bare seconds, while a plain body brings a whole cache-control
  // header.
  return {
    overwrite,
    type: file.type || 'application/octet-stream',
    cacheControl: `max-age=${String(form.cacheControl ?? '3600')}`,
    data: Buffer.from(await file.arrayBuffer()),
  };
}

async function send(c: Context, objects: Objects, object: StoredObject): Promise<Response> {
  const { mimetype, cacheControl, eTag, size } = object.metadata;
  const headers: Record<string, string> = {
    'content-type': mimetype,
    'cache-control': cacheControl,
    'accept-ranges': 'bytes',
    // What riders upload is shown, never run.
    'content-security-policy': "default-src 'none'",
    'x-content-type-options': 'nosniff',
    etag: eTag,
  };
  // Only the exact tag counts. The tag comes from the version, so it changes whenever the content
  // is replaced.
  if (c.req.header('if-none-match') === eTag) return new Response(null, { status: 304, headers });
  // Understands a single range with a start. Several ranges, or "bytes=-500" for the last bytes,
  // don't match and get the whole file.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(c.req.header('range') ?? '') ?? [];
  if (from === undefined) {
    headers['content-length'] = String(size);
    return new Response(await objects.read(object), { headers });
  }
  const start = Number(from);
  // `end` is the last byte itself. For 1000 bytes, "bytes=200-" and "bytes=200-5000" both end at
  // 999 and send 800 bytes. "bytes=1000-" starts behind the end and gets a 416, as does any range
  // of an empty file.
  const end = Math.min(to ? Number(to) : size - 1, size - 1);
  if (start > end) {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${size}` } });
  }
  headers['content-length'] = String(end + 1 - start);
  headers['content-range'] = `bytes ${start}-${end}/${size}`;
  // `read` stops before its end, while the header counts the last byte in, hence the 1.
  return new Response(await objects.read(object, start, end + 1), { status: 206, headers });
}

/**
 * JSON that is no object counts as an empty one, so each handler meets missing fields instead of a
 * failure.
 */
async function body(c: Context): Promise<Record<string, unknown>> {
  const value = await readJson(c.req.raw);
  return isRecord(value) ? value : {};
}

/** Each is looked up by itself; the app asks for 100 at once. */
const MAX_NAMES = 200;

/**
 * Anything but a list counts as no names. The limit applies to the list as it came, before entries
 * that aren't text are dropped.
 */
function names(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  if (value.length > MAX_NAMES) throw storageError(400, 'invalid_request', 'Too many files');
  return value.filter((item): item is string => typeof item === 'string');
}

/** Files, the way the hosted storage service offers them. */
export function storageRoutes(objects: Objects, tokens: Tokens): Hono {
  const app = new Hono();

  // Made once and shared by all requests. `read` can be handed over by itself because it doesn't
  // use `this`.
  const makeThumbnail = createThumbnails(objects.read);

  async function sign(
    bucket: string,
    name: string,
    expiresIn: unknown,
    thumbnail: Thumbnail | null = null,
  ): Promise<string> {
    const seconds = Number(expiresIn);
    // Written this way round so that NaN, which a missing `expiresIn` becomes, is refused too.
    if (!(seconds > 0)) throw storageError(400, 'invalid_request', 'expiresIn must be positive');
    // Whole seconds, rounded down: 60 seconds from 1000.4 end at 1060.
    const exp = Math.floor(tokens.now().getTime() / 1000 + seconds);
    // The size is part of the link: nobody can ask for thousands of others with it.
    const size = thumbnail && { thumbnail };
    const token = await tokens.sign({ url: `${bucket}/${name}`, ...size, exp });
    // Each part is encoded by itself, so the slashes stay and `target` gets back the very name
    // that the token holds.
    const path = [bucket, ...name.split('/')].map(encodeURIComponent).join('/');
    return `/${thumbnail ? 'render/image' : 'object'}/sign/${path}?token=${token}`;
  }

  // Registered before the handlers, since Hono runs what matches in order of registration.
  const limitJson = limitBody(MAX_JSON_BYTES, tooLarge());
  app.post('/object/sign/*', limitJson);
  app.post('/object/list/*', limitJson);
  app.post('/object/move', limitJson);
  app.delete('/object/*', limitJson);

  app.get('/object/public/*', async (c) => {
    const { bucket, name } = target(c, '/object/public');
    return send(c, objects, await objects.findPublic(bucket, name));
  });

  async function findLinked(c: Context, prefix: string) {
    const { bucket, name } = target(c, prefix);
    // A missing, forged or expired token becomes null, and the comparison below then fails like
    // that of a link for another file.
    const claims = await tokens.verify(c.req.query('token') ?? '').catch(() => null);
    const thumbnail = readThumbnail(claims?.thumbnail);
    // A token with a thumbnail works only under `/render/image/sign`, one without only under
    // `/object/sign`. A small picture's link therefore can't fetch the original, and the image
    // route can count on a thumbnail being there.
    if (claims?.url !== `${bucket}/${name}` || !thumbnail !== (prefix === '/object/sign')) {
      throw storageError(400, 'InvalidJWT', 'The link is invalid or has expired');
    }
    return { object: await objects.findSigned(bucket, name), thumbnail };
  }

  app.get('/object/sign/*', async (c) =>
    send(c, objects, (await findLinked(c, '/object/sign')).object),
  );

  app.get('/render/image/sign/*', async (c) => {
    const { object, thumbnail } = await findLinked(c, '/render/image/sign');
    const picture = await makeThumbnail(object, thumbnail!);
    return c.body(new Uint8Array(picture), 200, {
      'content-type': 'image/jpeg',
      'cache-control': object.metadata.cacheControl,
      'x-content-type-options': 'nosniff',
    });
  });

  // Matches a bucket alone and signs many paths at once; with a name behind the bucket the request
  // goes on to the next route.
  app.post('/object/sign/:bucket', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const bucket = c.req.param('bucket');
    const { paths, expiresIn } = await body(c);
    // Each path gets its own result, in the order asked, so one missing file doesn't spoil the
    // others.
    const links = names(paths).map(async (path) => {
      try {
        await objects.find(caller, bucket, path);
        return { path, signedURL: await sign(bucket, path, expiresIn), error: null };
      } catch {
        return {
          path,
          signedURL: null,
          error: 'Either the object does not exist or you do not have access to it',
        };
      }
    });
    return c.json(await Promise.all(links));
  });

  app.post('/object/sign/*', async (c) => {
    const { bucket, name } = target(c, '/object/sign');
    // The only look at the caller's rights: whoever holds the link later is served without one
    // until it expires.
    await objects.find(await callerOf(tokens, c.req.raw), bucket, name);
    const { expiresIn, transform } = await body(c);
    return c.json({ signedURL: await sign(bucket, name, expiresIn, readThumbnail(transform)) });
  });

  app.post('/object/list/:bucket', async (c) => {
    const { prefix, limit, offset } = await body(c);
    // 100 entries unless the request says otherwise, and never more than 1000.
    const found = await objects.list(
      await callerOf(tokens, c.req.raw),
      c.req.param('bucket'),
      typeof prefix === 'string' ? prefix : '',
      Math.min(Number(limit ?? 100), 1000),
      Number(offset ?? 0),
    );
    return c.json(found);
  });

  app.get('/object/info/*', async (c) => {
    const { bucket, name } = target(c, '/object/info');
    const { metadata, ...object } = await objects.find(
      await callerOf(tokens, c.req.raw),
      bucket,
      name,
    );
    return c.json({
      ...object,
      size: metadata.size,
      content_type: metadata.mimetype,
      etag: metadata.eTag,
    });
  });

  app.get('/object/authenticated/*', async (c) => {
    const { bucket, name } = target(c, '/object/authenticated');
    return send(c, objects, await objects.find(await callerOf(tokens, c.req.raw), bucket, name));
  });

  app.post('/object/move', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const { bucketId, sourceKey, destinationKey, destinationBucket } = await body(c);
    const from = { bucket: String(bucketId), name: String(sourceKey) };
    const to = { bucket: String(destinationBucket ?? bucketId), name: String(destinationKey) };
    await objects.move(caller, from, to);
    return c.json({ message: 'Successfully moved' });
  });

  app.delete('/object/:bucket', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const { prefixes } = await body(c);
    return c.json(await objects.remove(caller, c.req.param('bucket'), names(prefixes)));
  });

  // Has to stay behind the other GET routes under `/object/`, or it would take "public" or "info"
  // for a bucket.
  app.get('/object/*', async (c) => {
    const { bucket, name } = target(c, '/object');
    return send(c, objects, await objects.find(await callerOf(tokens, c.req.raw), bucket, name));
  });

  app.on(['POST', 'PUT'], '/object/*', async (c, next) => {
    // Asked before the body is read, so an unknown bucket is refused without taking in the file. A
    // bucket limit of 2 MiB allows 2097152 + 16384 = 2113536 bytes here; `save` then holds the
    // file alone against the bucket's limit.
    const limit = await objects.sizeLimit(target(c, '/object').bucket);
    return limitBody(Math.min(limit, MOST_AT_ONCE) + FORM_BYTES, tooLarge())(c, next);
  });
  app.on(['POST', 'PUT'], '/object/*', async (c) => {
    const caller = await callerOf(tokens, c.req.raw);
    const { data, ...upload } = await readUpload(c);
    const saved = await objects.save(caller, { ...target(c, '/object'), ...upload }, data);
    return c.json({ Id: saved.id, Key: `${saved.bucket_id}/${saved.name}` });
  });

  return app;
}
