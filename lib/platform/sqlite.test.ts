import { openDatabase, type SqlDatabase } from '@/lib/platform/sqlite';
import { resetDevice, restartApp } from '@/test/device';
import { interceptStatements } from '@/test/platform/sqlite';

let database: SqlDatabase;

beforeEach(async () => {
  resetDevice();
  database = await openDatabase('rides');
  await database.execAsync('CREATE TABLE rides (id TEXT PRIMARY KEY, km REAL)');
});

const ids = async () =>
  (await database.getAllAsync<{ id: string }>('SELECT id FROM rides ORDER BY rowid')).map(
    ({ id }) => id,
  );

const add = (id: string) => ['INSERT INTO rides VALUES (?, ?)', [id, 12.5]] as const;

it('keeps statements of others out of a transaction, in the order of their calls', async () => {
  const transaction = database.withExclusiveTransactionAsync(async (handle) => {
    await handle.runAsync(...add('first'));
    await new Promise((resolve) => setTimeout(resolve, 5));
    await handle.runAsync(...add('second'));
    return 'done';
  });
  const later = database.runAsync(...add('third'));
  const readings = database.getFirstAsync<{ n: number }>('SELECT count(*) AS n FROM rides');

  expect(await transaction).toBe('done');
  expect(await later).toEqual({ changes: 1, lastInsertRowId: 3 });
  expect(await readings).toEqual({ n: 3 });
  expect(await ids()).toEqual(['first', 'second', 'third']);
});

it('rolls back all of a failed transaction and goes on', async () => {
  const failed = database.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.runAsync(...add('first'));
    await transaction.runAsync(...add('first'));
  });
  const next = database.runAsync(...add('second'));

  await expect(failed).rejects.toThrow('UNIQUE constraint failed');
  await next;
  expect(await ids()).toEqual(['second']);
});

it('commits statements that the task started and did not wait for', async () => {
  await database.withExclusiveTransactionAsync(async (transaction) => {
    void transaction.runAsync(...add('first'));
    void transaction.runAsync(...add('second'));
  });
  expect(await ids()).toEqual(['first', 'second']);
});

it('refuses a statement that comes after the end of its transaction', async () => {
  let late: Promise<unknown> | undefined;
  await database.withExclusiveTransactionAsync(async (transaction) => {
    late = new Promise((resolve) => setTimeout(resolve, 5)).then(() =>
      transaction.runAsync(...add('late')),
    );
  });
  await expect(late).rejects.toThrow('ended');
  expect(await ids()).toEqual([]);
});

it('finds after a restart what was committed, and nothing of what was not', async () => {
  await database.runAsync(...add('kept'));
  const release = interceptStatements((sql) =>
    sql === 'COMMIT' ? new Promise<void>(() => undefined) : undefined,
  );
  void database.withExclusiveTransactionAsync((handle) => handle.runAsync(...add('lost')));
  await new Promise((resolve) => setTimeout(resolve, 5));
  release();

  restartApp();
  database = await (await import('@/lib/platform/sqlite')).openDatabase('rides');
  expect(await ids()).toEqual(['kept']);
});
