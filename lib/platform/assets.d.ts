/** A database that ships with the app, for `openAssetDatabase`. */
declare module '*.db' {
  const asset: number;
  export default asset;
}

/** A picture for image components. */
declare module '*.png' {
  const picture: import('react-native').ImageSourcePropType;
  export default picture;
}

declare module '*.jpg' {
  const picture: import('react-native').ImageSourcePropType;
  export default picture;
}

/* The addresses of the base map's files in the web build. */
declare module '*.bin' {
  const url: string;
  export default url;
}

declare module '*.geojson' {
  const url: string;
  export default url;
}

/** The address of SQLite's engine in the web build. */
declare module '@sqlite.org/sqlite-wasm/sqlite3.wasm' {
  const url: string;
  export default url;
}

declare module 'whatwg-url/lib/url-state-machine' {
  import type { URLRecord } from 'whatwg-url';

  export function parseURL(
    text: string,
    options?: { baseURL?: URLRecord | null },
  ): URLRecord | null;
  export function serializeURL(url: URLRecord): string;
  export function serializeURLOrigin(url: URLRecord): string;
  export function serializePath(url: URLRecord): string;
  export function serializeHost(host: NonNullable<URLRecord['host']>): string;
}

/** Rules that a library of the web build brings along. */
declare module '*.css';
