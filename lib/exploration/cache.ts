import { preparedDatabase } from '@/lib/platform/preparedDatabase';
import type { SqlDatabase } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';
import { interfacePauses, runInSlices } from '@/lib/track/slices';

import { jsonParts, jsonText } from './jsonParts';
import { parseCatalogCooperatively } from './parseCatalogCooperatively';
import { parseJsonInPieces } from './parseJsonInPieces';
import { parseActivity, readSnapshot } from './parsers';
import {
  EMPTY_CATALOG,
  NO_CATALOG_VERSION,
  type ExplorationActivity,
  type ExplorationCatalog,
  type ExplorationSnapshot,
} from './records';

/** Throws once the caller's work isn't wanted any more. */
type Guard = () => void;

/** What this device knows of one activity of the account. */
export interface ExplorationContribution {
  id: string;
  /** The server's revision as last known; 0 when the server never had it. */
  revision: number;
  /** Only on entries that the server has listed: their revision then. */
  serverRevision?: number;
  deleted: boolean;
  activity: ExplorationActivity | null;
  /** ISO-8601. */
  updatedAt: string;
  /** "source": the ride was deleted; "consent": imported workouts no longer count. */
  deletedReason?: string | null;
  /** From what it was derived: the catalog's version, and which state of the source. */
  signature: string | null;
  /** The server hasn't accepted this change of an imported workout yet. */
  dirty: boolean;
  /** The change brings a deleted activity back. */
  restore: boolean;
}

/** The account's last result, and what it was made from. */
export interface ExplorationMeta {
  catalog: ExplorationCatalog;
  snapshot: ExplorationSnapshot | null;
  healthConsent: boolean;
  confirmed: boolean;
  snapshotInputKey: string;
  /** The server's revision when the catalog was last asked for. */
  catalogCheckedRevision?: number;
  /** What the server had in the last run; absent when that run had no server. */
  remoteRevision?: number;
  remoteConfirmedRevision?: number;
  localSourcesKey: string;
}

/** A rollback journal and overwritten pages: deleted accounts leave nothing in the file. */
export const EXPLORATION_CACHE_SCHEMA = `
  PRAGMA secure_delete = ON;
  PRAGMA journal_mode = DELETE;
  CREATE TABLE IF NOT EXISTS exploration_deleted_owners (owner TEXT PRIMARY KEY);
  CREATE TABLE IF NOT EXISTS exploration_contributions (
    owner TEXT NOT NULL,
    id TEXT NOT NULL,
    data TEXT NOT NULL,
    PRIMARY KEY (owner, id)
  );
  CREATE TABLE IF NOT EXISTS exploration_meta (owner TEXT PRIMARY KEY, data TEXT NOT NULL);
  CREATE TRIGGER IF NOT EXISTS exploration_cache_owner
    BEFORE INSERT ON exploration_contributions
    WHEN EXISTS (SELECT 1 FROM exploration_deleted_owners WHERE owner = NEW.owner)
    BEGIN SELECT RAISE(ABORT, 'account_deleted'); END;
  CREATE TRIGGER IF NOT EXISTS exploration_meta_owner
    BEFORE INSERT ON exploration_meta
    WHEN EXISTS (SELECT 1 FROM exploration_deleted_owners WHERE owner = NEW.owner)
    BEGIN SELECT RAISE(ABORT, 'account_deleted'); END;
`;

const inTurn = takeTurns();

interface RememberedContributions {
  owner: string;
  records: Map<string, ExplorationContribution>;
}
let contributions: RememberedContributions | undefined;
let lastMeta: { owner: string; meta: ExplorationMeta | null } | undefined;

const open = preparedDatabase('exploration.db', (database) =>
  database.execAsync(EXPLORATION_CACHE_SCHEMA),
);

async function openFor(guard: Guard): Promise<SqlDatabase> {
  guard();
  const database = await open();
  guard();
  return database;
}

/** In the order of their ids; one that can't be read fails the whole call. */
export function readContributions(owner: string, guard: Guard): Promise<ExplorationContribution[]> {
  return inTurn(async () => {
    const database = await openFor(guard);
    if (contributions?.owner === owner) return [...contributions.records.values()];
    contributions = undefined;
    const rows = await database.getAllAsync<{ id: string; data: string }>(
      'SELECT id, data FROM exploration_contributions WHERE owner = ? ORDER BY id',
      [owner],
    );
    const read: RememberedContributions = { owner, records: new Map() };
    const pauseWhenDue = interfacePauses();
    for (const { id, data } of rows) {
      guard();
      const stored = JSON.parse(data) as ExplorationContribution;
      const activity = stored.activity && parseActivity(stored.activity);
      read.records.set(id, { ...stored, activity });
      await pauseWhenDue();
    }
    guard();
    contributions = read;
    return [...read.records.values()];
  });
}

export function writeContribution(
  owner: string,
  contribution: ExplorationContribution,
  guard: Guard,
): Promise<void> {
  return inTurn(async () => {
    const database = await openFor(guard);
    const { id } = contribution;
    const data = jsonText(contribution);
    const known = contributions?.owner === owner ? contributions.records.get(id) : undefined;
    if (known && jsonText(known) === data) return;
    await database.withExclusiveTransactionAsync(async (transaction) => {
      guard();
      await transaction.runAsync(
        `INSERT INTO exploration_contributions (owner, id, data) VALUES (?, ?, ?)
         ON CONFLICT (owner, id) DO UPDATE SET data = excluded.data`,
        [owner, id, data],
      );
      guard();
    });
    if (contributions?.owner !== owner) return;
    contributions.records.set(id, contribution);
  });
}

/**
 * The database takes the catalog apart, and the interface goes on between its places: as one text of
 * megabytes it would hold up a phone for a good moment.
 */
async function loadMeta(
  database: SqlDatabase,
  owner: string,
  guard: Guard,
): Promise<ExplorationMeta | null> {
  const row = await database.getFirstAsync<{ data: string }>(
    `SELECT json_remove(data, '$.catalog.places') AS data FROM exploration_meta WHERE owner = ?`,
    [owner],
  );
  guard();
  if (!row) return null;
  const pauseWhenDue = interfacePauses();
  const stored = (await parseJsonInPieces([row.data], pauseWhenDue)) as ExplorationMeta;
  guard();
  const snapshot = stored.snapshot ? await runInSlices(readSnapshot(stored.snapshot)) : null;
  guard();
  if (stored.catalog.version === NO_CATALOG_VERSION) {
    return { ...stored, catalog: EMPTY_CATALOG, snapshot };
  }
  const rows = await database.getAllAsync<{ place: string }>(
    `SELECT place.value AS place
     FROM exploration_meta, json_each(data, '$.catalog.places') AS place WHERE owner = ?`,
    [owner],
  );
  guard();
  const places: unknown[] = [];
  for (const { place } of rows) {
    places.push(JSON.parse(place));
    await pauseWhenDue();
  }
  const catalog = await parseCatalogCooperatively({ ...stored.catalog, places }, guard);
  return { ...stored, catalog, snapshot };
}

export function readMeta(owner: string, guard: Guard): Promise<ExplorationMeta | null> {
  return inTurn(async () => {
    const database = await openFor(guard);
    if (lastMeta?.owner === owner) return lastMeta.meta;
    const meta = await loadMeta(database, owner, guard);
    lastMeta = { owner, meta };
    return meta;
  });
}

const COMPARED = [
  // Both hold thousands of outlines: the same object is the same content.
  'catalog',
  'snapshot',
  'healthConsent',
  'confirmed',
  'snapshotInputKey',
  'catalogCheckedRevision',
  'remoteRevision',
  'remoteConfirmedRevision',
  'localSourcesKey',
] as const satisfies (keyof ExplorationMeta)[];

/** Each statement copies its text while the interface waits. */
const CHARACTERS_AT_ONCE = 128_000;

/**
 * The database puts the text together from its parts. A catalog that it has already stays where it is:
 * it is far longer than all the rest.
 */
async function replaceMeta(
  database: SqlDatabase,
  owner: string,
  meta: ExplorationMeta,
  hasCatalog: boolean,
  guard: Guard,
): Promise<void> {
  const text = `(SELECT group_concat(part, '') FROM (SELECT part FROM meta_parts ORDER BY rowid))`;
  await database.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.execAsync('CREATE TEMP TABLE meta_parts (part TEXT NOT NULL)');
    const sent = hasCatalog ? { ...meta, catalog: undefined } : meta;
    await jsonParts(sent, CHARACTERS_AT_ONCE, async (part) => {
      guard();
      await transaction.runAsync('INSERT INTO meta_parts (part) VALUES (?)', [part]);
    });
    guard();
    await transaction.runAsync(
      hasCatalog
        ? `UPDATE exploration_meta
           SET data = json_set(${text}, '$.catalog', json_extract(data, '$.catalog'))
           WHERE owner = ?`
        : `INSERT INTO exploration_meta (owner, data) VALUES (?, ${text})
           ON CONFLICT (owner) DO UPDATE SET data = excluded.data`,
      [owner],
    );
    await transaction.execAsync('DROP TABLE meta_parts');
    guard();
  });
}

export function writeMeta(owner: string, meta: ExplorationMeta, guard: Guard): Promise<void> {
  return inTurn(async () => {
    const database = await openFor(guard);
    const known = lastMeta?.owner === owner ? lastMeta.meta : null;
    if (known && COMPARED.every((field) => known[field] === meta[field])) return;
    await replaceMeta(database, owner, meta, known?.catalog === meta.catalog, guard);
    lastMeta = { owner, meta };
  });
}

/**
 * Drops the rows that can't be read any more, so that what they held is derived anew. They would
 * fail every later read as well.
 */
export function dropUnreadable(owner: string, guard: Guard): Promise<void> {
  return inTurn(async () => {
    clearExplorationMemory();
    const database = await openFor(guard);
    const isReadable = async (read: () => unknown) => {
      try {
        await read();
        return true;
      } catch {
        guard();
        return false;
      }
    };
    const rows = await database.getAllAsync<{ id: string; data: string }>(
      'SELECT id, data FROM exploration_contributions WHERE owner = ?',
      [owner],
    );
    for (const { id, data } of rows) {
      const read = () => {
        const { activity } = JSON.parse(data) as ExplorationContribution;
        if (activity) parseActivity(activity);
      };
      if (await isReadable(read)) continue;
      await database.runAsync('DELETE FROM exploration_contributions WHERE owner = ? AND id = ?', [
        owner,
        id,
      ]);
    }
    if (!(await isReadable(() => loadMeta(database, owner, guard)))) {
      await database.runAsync('DELETE FROM exploration_meta WHERE owner = ?', [owner]);
    }
  });
}

/** Removes the account's rows for good: later ones are refused. */
export function purgeExplorationOwner(owner: string): Promise<void> {
  return inTurn(async () => {
    if (contributions?.owner === owner) contributions = undefined;
    if (lastMeta?.owner === owner) lastMeta = undefined;
    const database = await open();
    await database.withExclusiveTransactionAsync(async (transaction) => {
      await transaction.runAsync(
        'INSERT OR IGNORE INTO exploration_deleted_owners (owner) VALUES (?)',
        [owner],
      );
      await transaction.runAsync('DELETE FROM exploration_contributions WHERE owner = ?', [owner]);
      await transaction.runAsync('DELETE FROM exploration_meta WHERE owner = ?', [owner]);
    });
  });
}

/** Acts at once; a read that is under way may remember its account again, which does no harm. */
export function clearExplorationMemory(): void {
  contributions = undefined;
  lastMeta = undefined;
}
