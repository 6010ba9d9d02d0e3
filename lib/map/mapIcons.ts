import { create } from 'zustand';

import { supabase } from '@/lib/backend/client';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { after, wallTime } from '@/lib/platform/clock';
import { sha256OfBytes } from '@/lib/platform/crypto';
import {
  deletePath,
  documentDirectory,
  fileExists,
  listFiles,
  pictureUri,
  readBase64,
  writeBase64,
} from '@/lib/platform/files';
import { measureImage } from '@/lib/platform/images';
import { keyValue } from '@/lib/platform/keyValue';
import { withinTime } from '@/lib/platform/timeLimit';

import { ICON_KEYS, validateSnapshot, type MapIcon, type MapIconSnapshot } from './iconCatalog';
import { pngBytes } from './iconPng';
import { createIconUpdater, type IconFiles } from './iconUpdater';

interface MapIconsState {
  /** 0 while the app draws its own icons. */
  revision: number;
  /** Stands before the name of each map image: no two sets share a name. */
  prefix: string;
  files: Partial<IconFiles>;
  error: string | null;
}

/** The icons in use for markers. Only the updates below change it. */
export const useMapIcons = create<MapIconsState>(() => ({
  revision: 0,
  prefix: '',
  files: {},
  error: null,
}));

const STORED = 'velq:map-icons:v1';
const MOST_STORED_CHARACTERS = 6_000_000;
const FOLDER = `${documentDirectory}map-icons-v1/`;
const ICON_FILE = /^[0-9a-f]{64}\.png$/;
const FETCH_MS = 20_000;
const MEASURE_MS = 5000;

const fileOf = ({ sha256 }: MapIcon) => `${sha256}.png`;

async function holds(uri: string, sha256: string): Promise<boolean> {
  if (!(await fileExists(uri))) return false;
  const bytes = Uint8Array.from(atob(await readBase64(uri)), (character) =>
    character.charCodeAt(0),
  );
  return (await sha256OfBytes(bytes)) === sha256;
}

/** Has the system itself open the picture: what it can't draw must not get onto the map. */
async function checkSize(uri: string): Promise<void> {
  const { width, height } = await withinTime(MEASURE_MS, measureImage(uri), () => {
    throw new Error('Истекло время проверки PNG');
  });
  if (width !== 64 || height !== 64) throw new Error('Размер PNG');
}

async function prepareIcon(icon: MapIcon): Promise<string> {
  const bytes = pngBytes(icon.png);
  if ((await sha256OfBytes(bytes)) !== icon.sha256) throw new Error('SHA иконки не совпадает');
  const uri = FOLDER + fileOf(icon);
  if (!(await holds(uri, icon.sha256))) {
    await writeBase64(uri, icon.png);
    if (!(await holds(uri, icon.sha256))) throw new Error('Иконка не сохранилась');
  }
  await checkSize(uri);
  return pictureUri(uri);
}

/** Makes sure that the file of every icon is there and whole. */
export async function prepareIconFiles({ manifest }: MapIconSnapshot): Promise<IconFiles> {
  const uris = new Map<string, string>();
  for (const icon of manifest.icons) uris.set(icon.id, await prepareIcon(icon));
  return Object.fromEntries(
    ICON_KEYS.map((key) => [key, { uri: uris.get(manifest.bindings[key]) }]),
  ) as IconFiles;
}

/** Deletes the pictures that no stored set needs any more. */
async function cleanFolder(sets: unknown[]): Promise<void> {
  const needed = new Set<string>();
  for (const set of sets) {
    try {
      for (const icon of validateSnapshot(set).manifest.icons) needed.add(fileOf(icon));
    } catch {
      // A damaged set can't be restored, so it needs no files.
    }
  }
  for (const { name, uri } of await listFiles(FOLDER)) {
    if (ICON_FILE.test(name) && !needed.has(name)) await deletePath(uri);
  }
}

async function loadStored(): Promise<unknown> {
  const text = (await keyValue.getItem(STORED)) ?? '[]';
  if (text.length > MOST_STORED_CHARACTERS) throw new Error('Кэш иконок слишком большой');
  const sets: unknown = JSON.parse(text);
  if (Array.isArray(sets)) await cleanFolder(sets).catch(() => {});
  return sets;
}

async function fetchCatalog(knownRevision: number): Promise<unknown> {
  const abort = new AbortController();
  const stopTimer = after(FETCH_MS, () => abort.abort());
  try {
    const { data, error } = await supabase
      .rpc('read_map_icon_catalog', { p_known_revision: knownRevision })
      .abortSignal(abort.signal);
    if (error) throw error;
    return data;
  } finally {
    stopTimer();
  }
}

export const refreshMapIcons = createIconUpdater({
  load: loadStored,
  save: (sets) => keyValue.setItem(STORED, JSON.stringify(sets)),
  fetch: fetchCatalog,
  prepare: prepareIconFiles,
  apply: ({ revision }, files) =>
    useMapIcons.setState({ revision, prefix: `map-icons-v1-${revision}-`, files }),
  error: (error) => useMapIcons.setState({ error }),
  now: wallTime,
});

let users = 0;
let stopListening = () => {};

/** Keeps the icons fresh for as long as someone shows them; returns the release of this one. */
export function startIconUpdates(): () => void {
  users += 1;
  if (users === 1) {
    void refreshMapIcons();
    stopListening = subscribeAppActivity((activity) => {
      if (activity === 'active') void refreshMapIcons();
    });
  }
  let released = false;
  return () => {
    if (released) return;
    released = true;
    users -= 1;
    if (users === 0) stopListening();
  };
}
