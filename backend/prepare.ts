import { openData } from './data';

/** Fills a new DATA_DIR, so that the backend starts in a moment later. */
async function main(): Promise<void> {
  const { env } = process;
  const data = await openData({ dataDir: env.DATA_DIR, seeded: env.SEED !== 'off' });
  await data.close();
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
