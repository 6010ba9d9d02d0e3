/**
 * The map library starts its worker by address, not through the bundler: this puts the worker
 * where the web build serves it, under the library's version, so that browsers may keep it for good.
 * Runs before every web build.
 */
import { copyFile, mkdir, readFile, rm } from 'node:fs/promises';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const root = path.join(path.dirname(fileURLToPath(import.meta.url)), '..');
const library = path.join(root, 'node_modules/maplibre-gl');

export async function copyWebAssets() {
  const folder = path.join(root, 'public/vendor');
  const { version } = JSON.parse(await readFile(path.join(library, 'package.json'), 'utf8'));
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  await copyFile(
    path.join(library, 'dist/maplibre-gl-worker.mjs'),
    path.join(folder, `maplibre-gl-worker-${version}.mjs`),
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await copyWebAssets();
