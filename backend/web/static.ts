/*
 * Answers requests from a folder of built files, keeping each file it has read in memory together
 * with its compressed forms. A request goes from address to file through `find`, which checks the
 * disk for a change before it uses the kept copy. The answer then depends on the request's
 * headers: 304 for a known tag, otherwise the content, compressed where that pays.
 */
import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import path from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.db': 'application/octet-stream',
  '.geojson': 'application/geo+json',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/**
 * Compressing these again costs time and saves next to nothing.
 */
const PACKED_ALREADY = new Set(['.gif', '.jpg', '.mp3', '.png', '.webp', '.woff2']);
/** A file whose name holds a hash of its content, or the version of its package, never changes. */
const UNCHANGING = /[.-](?:[0-9a-f]{32}|\d+\.\d+\.\d+)\.[a-z0-9]+$/;

const compress = {
  // Brotli's default quality of 11 is slow, and this runs while the first request for a file
  // waits.
  br: (data: Buffer) =>
    promisify(brotliCompress)(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: promisify(gzip),
};
type Encoding = keyof typeof compress;

interface StaticFile {
  readonly type: string;
  readonly etag: string;
  readonly data: Buffer;
  /**
   * Holds promises, not buffers, so requests that arrive during a compression share it.
   */
  readonly packed: Map<Encoding, Promise<Buffer>>;
}

function chooseEncoding(request: Request): Encoding | null {
  const accepted = request.headers.get('accept-encoding') ?? '';
  // Brotli wins when both are accepted; null means the content goes out as it is.
  return /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : null;
}

/** Serves the web build; addresses that are no files belong to the app's own router. */
export function serveStatic(webRoot: string): (request: Request) => Promise<Response | null> {
  const root = path.resolve(webRoot);
  const files = new Map<string, { changedAt: number; file: Promise<StaticFile> }>();

  async function load(name: string): Promise<StaticFile> {
    const data = await readFile(name);
    return {
      type: TYPES[path.extname(name).toLowerCase()] ?? 'application/octet-stream',
      etag: `"${createHash('sha256').update(data).digest('base64url').slice(0, 22)}"`,
      data,
      packed: new Map(),
    };
  }

  async function find(address: string): Promise<[string, StaticFile] | null> {
    const name = path.join(root, address);
    // The separator matters: for the root `/srv/web`, a bare prefix test would also let
    // `/srv/web-old` through. The root itself passes here but is no file, so it ends as null
    // below.
    if (name !== root && !name.startsWith(root + path.sep)) return null;
    const found = await stat(name).catch(() => null);
    if (!found?.isFile()) return null;
    let known = files.get(name);
    // True for a file not yet known as well, since undefined never equals a time. A rebuilt file
    // is thus read again without a restart.
    if (known?.changedAt !== found.mtimeMs) {
      known = { changedAt: found.mtimeMs, file: load(name) };
      files.set(name, known);
      // With many requests at once, the system may refuse to open one more file for a moment.
      known.file.catch(() => files.delete(name));
    }
    return [name, await known.file];
  }

  return async (request) => {
    let address: string;
    try {
      address = decodeURIComponent(new URL(request.url).pathname);
    } catch {
      // A malformed escape such as `%zz` makes `decodeURIComponent` throw.
      return null;
    }
    // `/rides/12` tries the file, then `/rides/12.html`, then `index.html`. A missing `/logo.png`
    // gives null, so that no page is sent in place of a picture.
    const isRoute = path.extname(address) === '';
    const found =
      (await find(address)) ??
      (isRoute ? ((await find(`${address}.html`)) ?? (await find('index.html'))) : null);
    if (!found) return null;
    const [name, file] = found;

    const headers = new Headers({
      'content-type': file.type,
      'cache-control': UNCHANGING.test(name) ? 'public, max-age=31536000, immutable' : 'no-cache',
      'x-content-type-options': 'nosniff',
      etag: file.etag,
      vary: 'Accept-Encoding',
    });
    // `includes` also matches a tag in a list or behind `W/`. Asking here spares the compression.
    if (request.headers.get('if-none-match')?.includes(file.etag)) {
      return new Response(null, { status: 304, headers });
    }
    const encoding = PACKED_ALREADY.has(path.extname(name)) ? null : chooseEncoding(request);
    let { data } = file;
    if (encoding) {
      const packed = file.packed.get(encoding) ?? compress[encoding](data);
      file.packed.set(encoding, packed);
      data = await packed;
      headers.set('content-encoding', encoding);
    }
    // Set after the encoding is chosen, because it must count the bytes sent. HEAD gets the same
    // headers without the body.
    headers.set('content-length', String(data.length));
    const body = request.method === 'HEAD' ? null : new Uint8Array(data);
    return new Response(body, { headers });
  };
}
