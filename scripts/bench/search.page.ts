/*
 * Runs the same town search measurement twice, first in this Node process and then inside a
 * browser page, and reports one table for each. For the browser half it bundles the page script in
 * memory, serves it with the engine and the database from a local HTTP server, and waits for the
 * figures that the page leaves on its global object. The second half starts only after the first
 * is reported, so the two don't slow each other down.
 */
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';

import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { build } from 'esbuild';

import { openBrowser } from '@/e2e/browser';

import { report, rounded, type Row } from './report';
import { measureSearch, type SearchFigures } from './search';
import { searchDatabase } from './searchDatabase';

/* How fast and how well the town search answers, in Node and in the browser. */

const root = path.join(__dirname, '../..');
const CITIES = path.join(root, 'assets/search/cities-v2.db');

async function measureInNode(): Promise<SearchFigures[]> {
  const bytes = new Uint8Array(await readFile(CITIES));
  return measureSearch(searchDatabase(await sqlite3InitModule(), bytes));
}

/** The page, its script, the database and its engine, by their paths. */
async function pageFiles(): Promise<Record<string, { type: string; body: string | Uint8Array }>> {
  // With `write: false` the bundle stays in `outputFiles` and leaves nothing on disk.
  const { outputFiles } = await build({
    entryPoints: [path.join(__dirname, 'searchPage.ts')],
    bundle: true,
    write: false,
    format: 'esm',
    platform: 'browser',
    alias: { '@': root },
  });
  const engine = path.join(root, 'node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm');
  return {
    '/': { type: 'text/html', body: '<script type="module" src="page.js"></script>' },
    '/page.js': { type: 'text/javascript', body: outputFiles[0]?.text ?? '' },
    '/sqlite3.wasm': { type: 'application/wasm', body: await readFile(engine) },
    '/cities.db': { type: 'application/octet-stream', body: await readFile(CITIES) },
  };
}

async function measureInBrowser(): Promise<SearchFigures[]> {
  const files = await pageFiles();
  const server = createServer((request, response) => {
    // Only the exact paths of `pageFiles` match; a request for something else, such as an icon,
    // gets a 404 without a body.
    const file = files[request.url ?? ''];
    response.writeHead(file ? 200 : 404, { 'content-type': file?.type ?? 'text/plain' });
    response.end(file?.body);
  });
  // Port 0 lets the system pick a free port, so the real one can be read from `address()` only
  // after listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { context, close } = await openBrowser();
  try {
    const page = await context.newPage();
    await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    // This waits only until the promise exists. `evaluate` below then awaits it, so the long
    // measurement isn't bound by the timeout of this wait, and its failure is thrown here.
    await page.waitForFunction(() => 'figures' in globalThis);
    return await page.evaluate(
      () => (globalThis as unknown as { figures: Promise<SearchFigures[]> }).figures,
    );
  } finally {
    await close();
    server.close();
  }
}

/**
 * Shares turn into percentages with one decimal: 0.9876 becomes 988 / 10 = 98.8.
 */
function rowsOf(figures: SearchFigures[]): Row[] {
  return figures.map(({ searcher, kind, queries, medianMs, p95Ms, rightShare }) => ({
    searcher,
    kind,
    queries,
    'median, ms': rounded(medianMs),
    '95 %, ms': rounded(p95Ms),
    'right first, %': Math.round(rightShare * 1000) / 10,
  }));
}

async function main(): Promise<void> {
  report('Town search in Node', rowsOf(await measureInNode()));
  report('Town search in the browser', rowsOf(await measureInBrowser()));
}

// Setting the exit code instead of exiting lets pending output be written first.
main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});
