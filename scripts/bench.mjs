/** `npm run bench`: the figures of `docs/performance.md`, measured anew on this machine. */
import { existsSync } from 'node:fs';
import { readFile, readdir, rm } from 'node:fs/promises';
import { cpus, totalmem } from 'node:os';
import path from 'node:path';

import { forgetSettings } from './settings.js';
import { ensureInstalled } from './tools/install.mjs';
import { Stop, root, runScript } from './tools/project.mjs';
import { runPackage } from './tools/run.mjs';
import { ensureWebBuild } from './tools/webBuild.mjs';

const figures = path.join(root, '.build', 'bench.jsonl');

/**
 * Each `*.page.ts` measures the built app in a browser, each `*.server.ts` a server of its own, and each
 * `*.phone.ts` the phone's logic.
 */
async function programs() {
  const folder = path.join(root, 'scripts/bench');
  return (await readdir(folder)).filter((name) => /\.(page|phone|server)\.ts$/.test(name));
}

/** The engine of phones gives new objects less room, and so cleans it more often but faster. */
const PHONE_MEMORY = '--max-semi-space-size=4';

async function measure(packageBin, args, engine = '') {
  const options = { env: { BENCH_FIGURES: figures, NODE_OPTIONS: `--expose-gc ${engine}` } };
  const { code, output } = await runPackage(packageBin, args, options);
  if (code === 0) return;
  console.error(output);
  throw new Stop('A measurement failed; the reason is above.');
}

async function printFigures() {
  const [cpu] = cpus();
  const memory = Math.round(totalmem() / 2 ** 30);
  console.log(`${cpu?.model} × ${cpus().length}, ${memory} GB, Node ${process.versions.node}`);
  for (const line of (await readFile(figures, 'utf8')).trim().split('\n')) {
    const { title, rows } = JSON.parse(line);
    console.log(`\n${title}`);
    console.table(rows);
  }
}

await runScript(async () => {
  forgetSettings();
  await ensureInstalled();
  await ensureWebBuild();
  if (existsSync(figures)) await rm(figures);
  // One after another: side by side they would measure each other.
  await measure('jest/bin/jest.js', ['--config', 'jest.bench.config.js', '--runInBand']);
  for (const program of await programs()) {
    const engine = program.endsWith('.phone.ts') ? PHONE_MEMORY : '';
    await measure('tsx/dist/cli.mjs', [`scripts/bench/${program}`], engine);
  }
  await printFigures();
});
