import { BASEMAP_PROTOCOL, basemapPart, loadBasemap } from './basemapTiles';
import { loadPicture, pictureOf } from './mapPictures';
import type { ImagesProps } from './mapProps';

export type MapLibrary = typeof import('maplibre-gl');

let library: MapLibrary | null = null;
let loading: Promise<MapLibrary> | null = null;

/** The browser's map library once a screen has needed it. */
export function loadedMapLibrary(): MapLibrary | null {
  return library;
}

/** The page names the style sheet and takes it into use when it is there; on a bad network it isn't. */
async function loadStyles(): Promise<void> {
  const link = document.querySelector<HTMLLinkElement>('link[href*="/maplibre-gl"]');
  if (!link || link.media === 'all') return;
  const again = document.createElement('link');
  again.rel = 'stylesheet';
  again.media = 'all';
  again.href = link.href;
  const loaded = new Promise((resolve, reject) => {
    again.onload = resolve;
    again.onerror = () => reject(new Error('The style sheet of the map is missing'));
  });
  link.replaceWith(again);
  await loaded;
}

async function load(): Promise<MapLibrary> {
  const [loaded] = await Promise.all([import('maplibre-gl'), loadStyles()]);
  // The worker is a file of its own beside the app, since no bundler can follow it there.
  loaded.setWorkerUrl(`/vendor/maplibre-gl-worker-${loaded.getVersion()}.mjs`);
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

/** The browser keeps all that a map needs, for a rider who first opens one without a network. */
export async function loadMapAhead(images: ImagesProps['images']): Promise<void> {
  const { getWorkerUrl } = await loadMapLibrary();
  const pictures = Object.values(images).flatMap((source) => pictureOf(source) ?? []);
  await Promise.all([
    fetch(getWorkerUrl()).then((answer) => answer.blob()),
    loadBasemap(),
    ...pictures.map(({ uri }) => loadPicture(uri)),
  ]);
}
