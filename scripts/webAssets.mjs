/**
 * The map library's workers are loaded by address, not by the bundler: this puts them where the
 * web build serves them. Runs before every web build and takes no time when nothing changed.
 */
import { copyFile, mkdir } from 'node:fs/promises';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const root = path.join(path.dirname(fileURLToPath(import.meta.url)), '..');
const from = path.join(root, 'node_modules/maplibre-gl/dist');
const to = path.join(root, 'public/vendor');

export async function copyWebAssets() {
  await mkdir(to, { recursive: true });
  for (const file of ['maplibre-gl-worker.mjs', 'maplibre-gl-shared.mjs']) {
    await copyFile(path.join(from, file), path.join(to, file));
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await copyWebAssets();
