import {
  parseURL,
  serializeHost,
  serializePath,
  serializeURL,
  serializeURLOrigin,
} from 'whatwg-url/lib/url-state-machine';

/** The parts of an absolute URL, named as the `URL` class names them. */
interface ParsedUrl {
  /** The whole URL in normal form. */
  href: string;
  origin: string;
  /** With the colon: "https:". */
  protocol: string;
  username: string;
  password: string;
  /** Host name and port. */
  host: string;
  hostname: string;
  port: string;
  pathname: string;
  /** With the question mark, or empty. */
  search: string;
  /** With the hash sign, or empty. */
  hash: string;
}

/**
 * Parses by the WHATWG rules on every platform; null when the text is no URL. The `URL` class of
 * the phone doesn't encode international host names, so an address would differ by platform.
 */
export function parseUrl(text: string, base?: string): ParsedUrl | null {
  const baseURL = base === undefined ? null : parseURL(base);
  if (base !== undefined && !baseURL) return null;
  const url = parseURL(text, { baseURL });
  if (!url) return null;

  const hostname = url.host === null ? '' : serializeHost(url.host);
  const port = url.port === null ? '' : String(url.port);
  return {
    href: serializeURL(url),
    origin: serializeURLOrigin(url),
    protocol: `${url.scheme}:`,
    username: url.username,
    password: url.password,
    host: port ? `${hostname}:${port}` : hostname,
    hostname,
    port,
    pathname: serializePath(url),
    search: url.query ? `?${url.query}` : '',
    hash: url.fragment ? `#${url.fragment}` : '',
  };
}
