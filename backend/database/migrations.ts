import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite } from '@electric-sql/pglite';

const MIGRATIONS = path.resolve(__dirname, '../../supabase/migrations');
const HOSTED_SQL = path.join(__dirname, 'hosted.sql');

interface Migration {
  readonly version: string;
  readonly name: string;
  readonly sql: string;
}

export function readMigrations(directory = MIGRATIONS): Migration[] {
  const migrations = readdirSync(directory)
    .filter((file) => file.endsWith('.sql'))
    .sort()
    .map((file) => {
      const [, version, name] = /^(\d+)_(.+)\.sql$/.exec(file) ?? [];
      if (!version || !name) throw new Error(`Migration ${file} needs a name like 0001_area.sql`);
      return { version, name, sql: readFileSync(path.join(directory, file), 'utf8') };
    });
  migrations.forEach(({ version }, index) => {
    if (version === migrations[index + 1]?.version) {
      throw new Error(`Two migrations carry the number ${version}`);
    }
  });
  return migrations;
}

/** Changes whenever a database made from the present SQL would differ. */
export function schemaFingerprint(): string {
  const hash = createHash('sha256').update(readFileSync(HOSTED_SQL));
  for (const { version, name, sql } of readMigrations()) hash.update(`${version} ${name} ${sql}`);
  return hash.digest('hex').slice(0, 16);
}

/** Brings a database up to date; an empty one first gets what a hosted project brings along. */
export async function migrate(db: PGlite, migrations = readMigrations()): Promise<void> {
  const { rows } = await db.query<{ exists: boolean }>(
    `select to_regclass('supabase_migrations.schema_migrations') is not null as exists`,
  );
  if (!rows[0]?.exists) {
    await db.transaction((tx) => tx.exec(readFileSync(HOSTED_SQL, 'utf8')));
  }
  const applied = await db.query<{ version: string; statements: string[] }>(
    'select version, statements from supabase_migrations.schema_migrations',
  );
  const known = new Map(applied.rows.map(({ version, statements }) => [version, statements[0]]));
  for (const { version, name, sql } of migrations) {
    if (known.has(version)) {
      if (known.get(version) === sql) continue;
      throw new Error(
        `Migration ${version}_${name} was changed after this database had applied it. ` +
          'Put the change into a new migration, or begin anew: npm start -- --fresh',
      );
    }
    try {
      await db.transaction(async (tx) => {
        await tx.exec(sql);
        await tx.query(
          'insert into supabase_migrations.schema_migrations (version, name, statements) values ($1, $2, array[$3])',
          [version, name, sql],
        );
      });
    } catch (error) {
      const { message, position } = error as Error & { position?: string };
      const line = position ? ` in line ${sql.slice(0, Number(position)).split('\n').length}` : '';
      throw new Error(`Migration ${version}_${name} failed${line}: ${message}`);
    }
  }
}
