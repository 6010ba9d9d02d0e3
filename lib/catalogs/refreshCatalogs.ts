import { screensFirst } from '@/lib/notifications/queryDeadline';
import type { PlaceCatalogMetadata } from '@/lib/places/place';
import { replacePlaceCatalog } from '@/lib/places/placeCatalog';
import { validatePlaces } from '@/lib/places/validatePlaces';
import { after, wallTime } from '@/lib/platform/clock';
import { keyValue } from '@/lib/platform/keyValue';
import { refreshRaceLocations, replaceRaceCatalog } from '@/lib/races/raceCatalog';
import { replaceReference } from '@/lib/reference/referenceData';
import { isRecent } from '@/lib/time/isRecent';

import { validateSnapshot, type CatalogSnapshot } from './catalogSnapshot';
import { announceCatalogChange, useCatalogs, type CatalogKind } from './catalogVersion';
import { readCatalog } from './readCatalog';
import { resolveUpcomingRaceLocations } from './upcomingRaceLocations';

/*
 * Catalogs work from what ships with the app. The first refresh of a kind installs what an earlier
 * one has stored on the device; then the backend's newer one takes its place, here and for the next
 * start. Whatever goes wrong, the list in use stays.
 */

export const ALL_CATALOG_KINDS: readonly CatalogKind[] = [
  'races',
  'places',
  'motorcycles',
  'maintenance',
  'race_locations',
];

const CATALOG_FRESH_MS = 300_000;
const CATALOG_READ_TIMEOUT_MS = 20_000;
const FAILURE = 'Не удалось обновить каталог. Показана сохранённая версия.';

/** A race calendar that an older backend sent is kept apart: it must never replace a full one. */
const FULL_RACES_KEY = 'velq:catalog:races:v2';
const storageKey = (kind: CatalogKind) => `velq:catalog:${kind}:v1`;

/** What this run of the app knows about a kind. */
interface Progress {
  triedStored?: boolean;
  /** None while the list that ships with the app is in use. */
  revision?: number;
  /** Only races have another one: a backend that doesn't know the function for all of them. */
  legacy?: boolean;
  readAtMs?: number;
}

interface Run {
  done: Promise<void>;
  /** Somebody wants data that is newer than what this run reads. */
  next?: Promise<void>;
}

const progress = new Map<CatalogKind, Progress>();
const runs = new Map<CatalogKind, Run>();

function progressOf(kind: CatalogKind): Progress {
  const known = progress.get(kind) ?? {};
  progress.set(kind, known);
  return known;
}

async function install(
  kind: CatalogKind,
  { revision, metadata, entries }: CatalogSnapshot,
  legacy: boolean,
): Promise<void> {
  if (kind === 'places') {
    // It announces the change itself.
    await replacePlaceCatalog(validatePlaces(entries), metadata as unknown as PlaceCatalogMetadata);
  } else {
    if (kind === 'races') replaceRaceCatalog({ ...metadata, events: entries });
    else replaceReference(kind, entries);
    if (kind === 'race_locations') refreshRaceLocations();
    announceCatalogChange();
  }
  Object.assign(progressOf(kind), { revision, legacy });
}

async function installStored(kind: CatalogKind): Promise<void> {
  const full = kind === 'races' ? await keyValue.getItem(FULL_RACES_KEY) : null;
  const stored = full ?? (await keyValue.getItem(storageKey(kind)));
  if (!stored) return;
  await install(kind, validateSnapshot(kind, JSON.parse(stored)), kind === 'races' && !full);
}

async function installNewest(kind: CatalogKind): Promise<void> {
  await screensFirst();
  const controller = new AbortController();
  const stopTimer = after(CATALOG_READ_TIMEOUT_MS, () => controller.abort());
  const { data, legacy } = await readCatalog(kind, controller.signal).finally(stopTimer);
  const snapshot = validateSnapshot(kind, data);
  const installed = progressOf(kind);
  if (installed.revision !== undefined) {
    if (snapshot.revision < installed.revision) throw new Error('Устаревшая версия каталога');
    if (legacy && !installed.legacy) throw new Error('Полный каталог временно недоступен');
    if (snapshot.revision === installed.revision && legacy === installed.legacy) return;
  }
  const key = kind === 'races' && !legacy ? FULL_RACES_KEY : storageKey(kind);
  await keyValue.setItem(key, JSON.stringify(snapshot));
  await install(kind, snapshot, legacy);
}

async function run(kind: CatalogKind): Promise<void> {
  const known = progressOf(kind);
  let error: string | undefined;
  if (!known.triedStored) {
    // Damage in the store costs nothing but the next read.
    await installStored(kind).catch(() => undefined);
    known.triedStored = true;
  }
  try {
    await installNewest(kind);
    known.readAtMs = wallTime();
  } catch {
    error = FAILURE;
  }
  runs.delete(kind);
  useCatalogs.setState(({ errors }) => ({
    errors: { ...errors, [kind]: error },
    refreshing: runs.size > 0,
  }));
}

function refresh(kind: CatalogKind, force: boolean): Promise<void> {
  const running = runs.get(kind);
  if (running) {
    if (force) running.next ??= running.done.then(() => refreshCatalogs(true, [kind]));
    return running.next ?? running.done;
  }
  const { readAtMs = -Infinity } = progressOf(kind);
  // The device's clock may have been set back since.
  if (!force && isRecent(readAtMs, CATALOG_FRESH_MS)) return Promise.resolve();
  useCatalogs.setState({ refreshing: true });
  const done = run(kind);
  runs.set(kind, { done });
  return done;
}

/**
 * Never fails: what comes of it is in the catalogs and in `useCatalogs`. Without `force`, a list
 * that was read a moment ago is left alone; with it, a read begins after this call.
 */
export async function refreshCatalogs(force = false, kinds = ALL_CATALOG_KINDS): Promise<void> {
  await Promise.all([...new Set(kinds)].map((kind) => refresh(kind, force)));
  if (kinds.includes('races') || kinds.includes('race_locations')) {
    void resolveUpcomingRaceLocations(announceCatalogChange);
  }
}
