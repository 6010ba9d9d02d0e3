/**
 * The tables of a finished ride's frozen upload. The first protocol that is stored for a ride
 * stays: 2 with its texts, or 1 for plain table writes.
 */
export const UPLOAD_SCHEMA = `
CREATE TABLE IF NOT EXISTS local_session_uploads (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  protocol INTEGER NOT NULL CHECK (protocol IN (1, 2)),
  upload_id TEXT,
  manifest_text TEXT,
  manifest_sha256 TEXT,
  PRIMARY KEY (owner_id, session_id),
  UNIQUE (upload_id),
  CHECK (
    protocol = 1
    OR (upload_id IS NOT NULL AND manifest_text IS NOT NULL AND manifest_sha256 IS NOT NULL)
  )
);

CREATE TABLE IF NOT EXISTS local_session_upload_chunks (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  chunk_index INTEGER NOT NULL,
  payload_text TEXT NOT NULL,
  sha256 TEXT NOT NULL,
  PRIMARY KEY (owner_id, session_id, chunk_index)
);

CREATE TRIGGER IF NOT EXISTS clear_upload_after_session_delete
AFTER DELETE ON local_sessions BEGIN
  DELETE FROM local_session_upload_chunks WHERE session_id = OLD.id;
  DELETE FROM local_session_uploads WHERE session_id = OLD.id;
END;

CREATE TRIGGER IF NOT EXISTS clear_upload_after_tombstone
AFTER INSERT ON local_session_deletions BEGIN
  DELETE FROM local_session_upload_chunks
  WHERE owner_id = NEW.owner_id AND session_id = NEW.session_id;
  DELETE FROM local_session_uploads
  WHERE owner_id = NEW.owner_id AND session_id = NEW.session_id;
END;
`;

/** Everything else that this device keeps about rides. */
export const RIDE_SCHEMA = `
CREATE TABLE IF NOT EXISTS local_sessions (
  id TEXT PRIMARY KEY,
  type TEXT NOT NULL DEFAULT 'free',
  started_at TEXT NOT NULL,
  finished_at TEXT,
  duration_sec REAL,
  distance_m REAL,
  max_speed_kmh REAL,
  avg_speed_kmh REAL,
  elevation_gain_m REAL,
  synced INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE IF NOT EXISTS local_ride_data (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  data TEXT NOT NULL,
  PRIMARY KEY (owner_id, session_id, kind)
);

CREATE TABLE IF NOT EXISTS local_session_deletions (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  deleted_at TEXT NOT NULL,
  synced INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (owner_id, session_id)
);

CREATE TABLE IF NOT EXISTS local_session_sync_queue (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  stage TEXT NOT NULL DEFAULT 'pending',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at INTEGER NOT NULL DEFAULT 0,
  lease_token TEXT,
  lease_expires_at INTEGER NOT NULL DEFAULT 0,
  last_error_code TEXT,
  PRIMARY KEY (owner_id, session_id)
);
CREATE INDEX IF NOT EXISTS idx_session_sync_due
  ON local_session_sync_queue (owner_id, next_attempt_at, lease_expires_at);

CREATE TRIGGER IF NOT EXISTS clear_session_sync_after_delete
AFTER DELETE ON local_sessions BEGIN
  DELETE FROM local_session_sync_queue WHERE session_id = OLD.id;
END;

CREATE TRIGGER IF NOT EXISTS clear_session_sync_after_tombstone
AFTER INSERT ON local_session_deletions BEGIN
  DELETE FROM local_session_sync_queue
  WHERE owner_id = NEW.owner_id AND session_id = NEW.session_id;
END;

CREATE TABLE IF NOT EXISTS local_watch_heart (
  owner_id TEXT NOT NULL,
  session_id TEXT NOT NULL,
  timestamp INTEGER NOT NULL,
  bpm REAL NOT NULL,
  PRIMARY KEY (owner_id, session_id, timestamp)
);

CREATE TABLE IF NOT EXISTS local_recording_breaks (
  session_id TEXT NOT NULL,
  timestamp INTEGER NOT NULL,
  PRIMARY KEY (session_id, timestamp)
);

CREATE TABLE IF NOT EXISTS local_points (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  session_id TEXT NOT NULL,
  lat REAL NOT NULL,
  lng REAL NOT NULL,
  alt REAL NOT NULL DEFAULT 0,
  speed REAL NOT NULL DEFAULT 0,
  bearing REAL NOT NULL DEFAULT 0,
  accuracy REAL NOT NULL DEFAULT 0,
  timestamp INTEGER NOT NULL,
  FOREIGN KEY (session_id) REFERENCES local_sessions (id)
);

CREATE TABLE IF NOT EXISTS local_background_points (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  session_id TEXT,
  lat REAL NOT NULL,
  lng REAL NOT NULL,
  alt REAL NOT NULL DEFAULT 0,
  speed REAL NOT NULL DEFAULT 0,
  bearing REAL NOT NULL DEFAULT 0,
  accuracy REAL NOT NULL DEFAULT 0,
  timestamp INTEGER NOT NULL,
  consumed INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL DEFAULT CURRENT_TIMESTAMP
);

CREATE TABLE IF NOT EXISTS local_recording_state (
  key TEXT PRIMARY KEY,
  value TEXT,
  updated_at TEXT NOT NULL
);

CREATE INDEX IF NOT EXISTS idx_points_session ON local_points (session_id);
CREATE INDEX IF NOT EXISTS idx_points_timestamp ON local_points (timestamp);
CREATE UNIQUE INDEX IF NOT EXISTS idx_points_identity
  ON local_points (session_id, timestamp, lat, lng);
CREATE INDEX IF NOT EXISTS idx_background_points_session
  ON local_background_points (session_id, consumed, timestamp);
CREATE INDEX IF NOT EXISTS idx_background_points_identity
  ON local_background_points (session_id, timestamp);
CREATE INDEX IF NOT EXISTS idx_background_points_unassigned
  ON local_background_points (consumed, timestamp) WHERE session_id IS NULL;
CREATE INDEX IF NOT EXISTS idx_sessions_synced ON local_sessions (synced);
`;

/** Columns that came after the first release, in the order in which they are added. */
export const ADDED_SESSION_COLUMNS = [
  ['recording_context', 'TEXT'],
  ['owner_id', 'TEXT'],
  ['motorcycle_id', 'TEXT'],
  ['elapsed_sec', 'REAL'],
  ['active_since', 'INTEGER'],
  ['clock_revision', 'INTEGER NOT NULL DEFAULT 0'],
] as const;

/**
 * Columns that dropRetiredColumns removes where it finds them. SQLite has no IF EXISTS for DROP
 * COLUMN, hence the look at the table first: a table with track_id and recording_options but no
 * route_id gets two ALTER statements, and none at the next opening. A name here must not stand in
 * ADDED_SESSION_COLUMNS too: the upgrade adds before it drops, so each opening would create the
 * column and throw its values away. SQLite also refuses to drop a column that an index or a
 * trigger still uses. The names go into the SQL text as they are, because identifiers can't be
 * bound as parameters.
 */
export const RETIRED_SESSION_COLUMNS = ['track_id', 'route_id', 'recording_options'] as const;

/**
 * Finds the retired rides afresh in each DELETE that embeds it, so the rows of local_sessions have
 * to go last; deleted earlier, they would leave the subquery empty and their points and breaks
 * behind. Background points without a session stay, since NULL never matches IN. Once no such ride
 * is left the subquery is empty and the deletes do nothing, which lets the cleanup run at each
 * opening. The final DELETE repeats the two types and must name the same ones. It also fires the
 * delete triggers, created earlier in the upgrade, which clear the sync queue and the frozen
 * uploads.
 */
const RETIRED_RIDES = `SELECT id FROM local_sessions WHERE type IN ('mx_training', 'mx_race')`;

/** Closed-track rides are gone from the app; their rows must not show up or be uploaded. */
export const RETIRED_RIDES_CLEANUP = `
DROP TABLE IF EXISTS local_laps;
DROP TABLE IF EXISTS draft_tracks;
DELETE FROM local_recording_state WHERE key = 'active_session_id' AND value IN (${RETIRED_RIDES});
DELETE FROM local_recording_breaks WHERE session_id IN (${RETIRED_RIDES});
DELETE FROM local_points WHERE session_id IN (${RETIRED_RIDES});
DELETE FROM local_background_points WHERE session_id IN (${RETIRED_RIDES});
DELETE FROM local_sessions WHERE type IN ('mx_training', 'mx_race');
`;
