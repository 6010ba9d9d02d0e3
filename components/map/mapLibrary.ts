import { BASEMAP_PROTOCOL, basemapPart } from './basemapTiles';

export type MapLibrary = typeof import('maplibre-gl');

let library: MapLibrary | null = null;
let loading: Promise<MapLibrary> | null = null;

/** The browser's map library once a screen has needed it. */
export function loadedMapLibrary(): MapLibrary | null {
  return library;
}

async function load(): Promise<MapLibrary> {
  const loaded = await import('maplibre-gl');
  // The worker is a file of its own beside the app, since no bundler can follow it there.
  loaded.setWorkerUrl('/vendor/maplibre-gl-worker.mjs');
  loaded.addProtocol(BASEMAP_PROTOCOL, async ({ url }) => ({ data: await basemapPart(url) }));
  library = loaded;
  return loaded;
}

/** A megabyte of code: only screens with a map wait for it, and never the start of the app. */
export function loadMapLibrary(): Promise<MapLibrary> {
  loading ??= load().catch((error: unknown) => {
    loading = null;
    throw error;
  });
  return loading;
}
