import { openData } from './data';

/** Fills a new DATA_DIR, so that the backend starts in a moment later. */
async function main(): Promise<void> {
  const { DATA_DIR: dataDir, SEED } = process.env;
  const data = await openData({ dataDir, seeded: SEED !== 'off' });
  await data.close();
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
