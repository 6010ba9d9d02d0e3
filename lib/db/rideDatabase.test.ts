/*
 * Opens the ride database from different starting points and compares the tables that result. One
 * test takes the names and columns of a new installation as the measure for an old file that has
 * been upgraded; the other makes the upgrade fail halfway and then lets it run. Device and app are
 * reset before each test, because the opened handle outlives a single call.
 */
import type { SqlDatabase } from '@/lib/platform/sqlite';
import { interceptStatements, openDatabase } from '@/test/platform/sqlite';
import { resetDevice, restartApp } from '@/test/device';

/** The tables that matter, as the first release made them, with rides of every kind. */
const FIRST_RELEASE = `
CREATE TABLE local_sessions (
  id TEXT PRIMARY KEY, type TEXT NOT NULL DEFAULT 'free', started_at TEXT NOT NULL,
  finished_at TEXT, duration_sec REAL, distance_m REAL, max_speed_kmh REAL, avg_speed_kmh REAL,
  elevation_gain_m REAL, synced INTEGER NOT NULL DEFAULT 0, track_id TEXT, recording_options TEXT
);
CREATE TABLE local_points (
  id INTEGER PRIMARY KEY AUTOINCREMENT, session_id TEXT NOT NULL, lat REAL NOT NULL,
  lng REAL NOT NULL, alt REAL NOT NULL DEFAULT 0, speed REAL NOT NULL DEFAULT 0,
  bearing REAL NOT NULL DEFAULT 0, accuracy REAL NOT NULL DEFAULT 0, timestamp INTEGER NOT NULL
);
CREATE TABLE local_recording_state (key TEXT PRIMARY KEY, value TEXT, updated_at TEXT NOT NULL);
CREATE TABLE local_laps (id TEXT);
INSERT INTO local_sessions (id, type, started_at, track_id) VALUES
  ('open', 'enduro', '2025-05-01T08:00:00.000Z', 't'),
  ('training', 'mx_training', '2025-05-02T08:00:00.000Z', 't'),
  ('race', 'mx_race', '2025-05-03T08:00:00.000Z', NULL);
INSERT INTO local_points (session_id, lat, lng, timestamp) VALUES ('open', 1, 2, 3), ('race', 1, 2, 3);
INSERT INTO local_recording_state VALUES ('active_session_id', 'training', '2025-05-02T08:00:00.000Z');
`;

/**
 * Imported at each call, since an import at the top would bind one getDB for the whole file, and
 * the tests need the module as it is after a restart.
 */
const openRides = async () => (await import('./rideDatabase')).getDB();

async function columnsOf(db: SqlDatabase): Promise<Record<string, string[]>> {
  // Joins each table with its own column list. SQLite's internal tables are left out, such as
  // sqlite_sequence, which AUTOINCREMENT brings along.
  const rows = await db.getAllAsync<{ owner: string; name: string }>(
    `SELECT part.name AS owner, info.name FROM sqlite_master AS part, pragma_table_info(part.name) AS info
     WHERE part.type = 'table' AND part.name NOT LIKE 'sqlite_%'`,
  );
  const columns: Record<string, string[]> = {};
  // Keeps the columns in table order, and toEqual compares arrays by position. An upgraded table
  // must therefore end up with its added columns in the same order as a new one.
  for (const { owner, name } of rows) (columns[owner] ??= []).push(name);
  return columns;
}

async function partsOf(db: SqlDatabase): Promise<string[]> {
  // Gives entries such as "table local_points", sorted by that text, so the order in which the
  // parts were created doesn't count.
  const rows = await db.getAllAsync<{ name: string }>(
    `SELECT type || ' ' || name AS name FROM sqlite_master WHERE name NOT LIKE 'sqlite_%' ORDER BY 1`,
  );
  return rows.map(({ name }) => name);
}

beforeEach(() => {
  resetDevice();
  restartApp();
});

it('brings a database of the first release to what a new installation has', async () => {
  const fresh = await openRides();
  const expected = { parts: await partsOf(fresh), columns: await columnsOf(fresh) };

  resetDevice();
  restartApp();
  // The same name that getDB opens, so the next openRides() finds this file. The handle is closed
  // first to leave the file to the app.
  const file = await openDatabase('velq');
  await file.execAsync(FIRST_RELEASE);
  await file.closeAsync();
  // The first round upgrades the old file, the second opens the upgraded one again. The upgrade
  // runs at each opening, so its steps must bear repetition.
  for (let start = 1; start <= 2; start += 1) {
    const db = await openRides();
    expect({ parts: await partsOf(db), columns: await columnsOf(db) }).toEqual(expected);
    // The training and race rides are gone by their type. The surviving ride gets null in the
    // added columns, except clock_revision, whose declaration has the default 0.
    expect(
      await db.getAllAsync('SELECT id, owner_id, elapsed_sec, clock_revision FROM local_sessions'),
    ).toEqual([{ id: 'open', owner_id: null, elapsed_sec: null, clock_revision: 0 }]);
    expect(await db.getAllAsync('SELECT session_id FROM local_points')).toEqual([
      { session_id: 'open' },
    ]);
    // The stored active ride was 'training', which the cleanup deletes, so the pointer to it has
    // to go too.
    expect(await db.getAllAsync('SELECT * FROM local_recording_state')).toEqual([]);
    restartApp();
  }
});

it('tells every waiting caller that opening failed, and opens again for the next one', async () => {
  // Even a new file passes through ADD COLUMN, because RIDE_SCHEMA creates local_sessions without
  // the later columns. The error strikes after recording_context and owner_id have been added, in
  // the middle of the upgrade.
  const stop = interceptStatements((sql) => {
    if (sql.includes('ADD COLUMN motorcycle_id')) throw new Error('disk is full');
  });
  const attempts = await Promise.allSettled([openRides(), openRides()]);
  expect(attempts.map((attempt) => attempt.status === 'rejected' && attempt.reason)).toEqual([
    new Error('disk is full'),
    new Error('disk is full'),
  ]);
  stop();
  // No restart comes before this call, so a failed opening must not be kept as the lasting result.
  // clock_revision is the last column to be added; its presence shows that the loop ran to its
  // end.
  const db = await openRides();
  expect((await columnsOf(db)).local_sessions).toContain('clock_revision');
});
