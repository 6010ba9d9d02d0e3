/**
 * The map library starts its worker by address, not through the bundler: this puts the worker
 * where the web build serves it. Runs before every web build.
 */
import { copyFile, mkdir } from 'node:fs/promises';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const root = path.join(path.dirname(fileURLToPath(import.meta.url)), '..');
const worker = 'maplibre-gl-worker.mjs';

export async function copyWebAssets() {
  const folder = path.join(root, 'public/vendor');
  await mkdir(folder, { recursive: true });
  await copyFile(
    path.join(root, 'node_modules/maplibre-gl/dist', worker),
    path.join(folder, worker),
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await copyWebAssets();
