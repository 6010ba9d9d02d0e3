import type { SqlConnection, SqlDatabase } from './sqlite.types';
import { serializeRecordingDatabase } from './sqliteTransactions';

const open = new Map<string, Promise<SqlDatabase>>();

/** Callers that ask for one name share one handle: its turns are what makes transactions exclusive. */
export function openOnce(
  name: string,
  connect: () => Promise<SqlConnection>,
): Promise<SqlDatabase> {
  const known = open.get(name);
  if (known) return known;
  const opening = connect().then((connection) => {
    const database = serializeRecordingDatabase(connection);
    return {
      ...database,
      async closeAsync() {
        open.delete(name);
        await database.closeAsync();
      },
    };
  });
  open.set(name, opening);
  opening.catch(() => open.delete(name));
  return opening;
}
