import cities from '@/assets/search/cities-v2.db';
import { openAssetDatabase, type SqlDatabase } from '@/lib/platform/sqlite';

/** The device keeps its copy under this name: changed data needs a new one. */
const CITY_DATABASE = 'velq-search-cities-v2.db';

let opening: Promise<SqlDatabase> | undefined;

/** The towns and regions that ship with the app, open for good. After a failure, call again. */
export function openCityDatabase(): Promise<SqlDatabase> {
  opening ??= openAssetDatabase(CITY_DATABASE, cities).catch((error: unknown) => {
    opening = undefined;
    throw error;
  });
  return opening;
}
