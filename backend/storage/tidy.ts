import type { PGlite } from '@electric-sql/pglite';

import type { Files } from './files';

/**
 * Removes uploads that nobody went on with for a day or whose rider is gone, and content without a
 * row, which a crash in the middle of a write may leave.
 */
export async function tidyFiles(db: PGlite, files: Files): Promise<void> {
  // Content is written within a transaction or after its row, so none is on its way in here.
  const strays = await db.transaction(async (tx) => {
    await tx.query(
      `delete from storage.unfinished_uploads u
       where created_at < now() - interval '1 day'
         or owner is not null and not exists (select from auth.users where id::text = u.owner)`,
    );
    const { rows } = await tx.query<{ id: string }>(
      `select version as id from storage.objects
       union all select id::text from storage.unfinished_uploads`,
    );
    const known = new Set(rows.map(({ id }) => id));
    return (await files.list()).filter((id) => !known.has(id));
  });
  await files.remove(strays);
}
