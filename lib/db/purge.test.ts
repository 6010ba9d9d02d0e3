/*
 * Fills the ride database for two accounts, purges one of them, and checks three things: no row
 * names the purged account or its running ride, later writes for it are refused, and the other
 * account's ride can still be read and extended.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { finishedRide, rideWith } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import { storeSessionDeletion } from './deletions';
import {
  addPoint,
  getSessionPoints,
  markRecordingBreak,
  queueBackgroundPoint,
  setActiveRecordingSession,
} from './points';
import { purgeAccountRows } from './purge';
import { mutateRideData } from './rideData';
import { getDB } from './rideDatabase';
import { checkpointSessionClock, createLocalSession, getLocalSession } from './sessions';

it('removes an account from every table and keeps late writers from bringing it back', async () => {
  const [gone, stays] = [randomUuid(), randomUuid()];
  const db = await getDB();
  // The purge skips owner tables that don't exist, so this one is made here to be covered.
  await db.execAsync('CREATE TABLE garage_events (id TEXT, owner_id TEXT)');
  await db.runAsync(`INSERT INTO garage_events VALUES ('1', ?), ('2', ?)`, [gone, stays]);

  const rides = new Map<string, string>();
  for (const owner of [gone, stays]) {
    const deleted = await finishedRide(owner);
    await storeSessionDeletion(owner, deleted, '2026-05-02T09:00:00.000Z', false, () => {});
    await finishedRide(owner, [pointAt(1)]);
    const running = await rideWith(owner, [pointAt(1)]);
    rides.set(owner, running);
    await markRecordingBreak(running, pointAt(1).timestamp);
    await mutateRideData(owner, running, 'join', () => 'group');
  }
  // Only the ride that owns GPS and runs can have a queued point. These calls give the purge a
  // recording state and a queue row to remove.
  const running = rides.get(gone)!;
  await checkpointSessionClock(running, 0, 1, 1);
  await setActiveRecordingSession(running);
  await queueBackgroundPoint(running, pointAt(2));

  await purgeAccountRows(db, gone);
  // A second purge must pass too: its tables and triggers are created only if missing, and known
  // ids are ignored.
  await purgeAccountRows(db, gone);

  // The `deleted_` tables are left out because they keep the purged ids on purpose; the triggers
  // look them up.
  const tables = await db.getAllAsync<{ name: string }>(
    `SELECT name FROM sqlite_master
     WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name NOT LIKE 'deleted_%'`,
  );
  for (const { name } of tables) {
    const rows = await db.getAllAsync<Record<string, unknown>>(`SELECT * FROM ${name}`);
    const traces = rows.filter((row) =>
      [gone, running].some((id) => Object.values(row).includes(id)),
    );
    expect([name, traces]).toEqual([name, []]);
  }

  // The first two writes are refused by their ride's id, the last two by the owner's id, as their
  // ride ids are new.
  const late = [
    addPoint(running, pointAt(3)),
    markRecordingBreak(running, 5),
    mutateRideData(gone, randomUuid(), 'join', () => 'group'),
    createLocalSession({ id: randomUuid(), ownerId: gone, type: 'free' }),
  ];
  for (const write of late) await expect(write).rejects.toThrow('account_deleted');

  expect(await getLocalSession(rides.get(stays)!)).not.toBeNull();
  await addPoint(rides.get(stays)!, pointAt(2));
  expect(await getSessionPoints(rides.get(stays)!)).toHaveLength(2);
});
