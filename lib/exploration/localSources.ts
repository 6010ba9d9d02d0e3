import { getDB } from '@/lib/db/rideDatabase';

/** A finished ride of the rider's own on this device. */
export interface LocalExplorationSource {
  id: string;
  ownerId: string;
  startedAt: string;
  finishedAt: string;
  /** The server has it. */
  synced: boolean;
}

const SOURCE_PAGE = 25;

/** The next page by id, after the ride `after`. */
export async function readLocalExplorationSources(
  owner: string,
  guard: () => void,
  after = '',
): Promise<LocalExplorationSource[]> {
  guard();
  const database = await getDB();
  guard();
  const rows = await database.getAllAsync<
    Omit<LocalExplorationSource, 'synced'> & { synced: number }
  >(
    `SELECT id, owner_id AS ownerId, started_at AS startedAt, finished_at AS finishedAt, synced
     FROM local_sessions
     WHERE owner_id = ? AND finished_at IS NOT NULL AND type IN ('free', 'enduro') AND id > ?
     ORDER BY id LIMIT ${SOURCE_PAGE}`,
    [owner, after],
  );
  guard();
  return rows.map((row) => ({ ...row, synced: row.synced === 1 }));
}

/** All pages of a list that continues after the last id. */
export async function readAllPages<Row>(
  read: (after: string) => Promise<Row[]>,
  idOf: (row: Row) => string,
): Promise<Row[]> {
  const all: Row[] = [];
  for (;;) {
    const page = await read(all.length > 0 ? idOf(all.at(-1)!) : '');
    all.push(...page);
    if (page.length < SOURCE_PAGE) return all;
  }
}
