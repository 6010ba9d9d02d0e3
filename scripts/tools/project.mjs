import path from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = path.resolve(path.dirname(fileURLToPath(import.meta.url)), '../..');

/** A failure that the person at the terminal can mend: shown as its one sentence, without a stack. */
export class Stop extends Error {}

/** Runs a script's main function and ends the process with one clear sentence when it fails. */
export async function runScript(main) {
  // A machine that has it set for other programs would build and test something else.
  delete process.env.NODE_ENV;
  try {
    await main();
  } catch (error) {
    console.error(error instanceof Stop ? `\n${error.message}` : error);
    process.exit(1);
  }
}
