const { copyFileSync, mkdirSync, readFileSync, readdirSync, rmSync, statSync } = require('node:fs');
const path = require('node:path');

const sizeOf = (file) => statSync(file, { throwIfNoEntry: false })?.size;

/**
 * The map library starts its worker by address, not through the bundler: this puts the worker
 * where the web build serves it, under the library's version, so that browsers may keep it for good.
 */
function copyWebAssets(root) {
  const folder = path.join(root, 'public/vendor');
  const library = path.join(root, 'node_modules/maplibre-gl');
  const { version } = JSON.parse(readFileSync(path.join(library, 'package.json'), 'utf8'));
  const worker = path.join(library, 'dist/maplibre-gl-worker.mjs');
  const copy = path.join(folder, `maplibre-gl-worker-${version}.mjs`);
  // Another build may be reading it, or copying it right now: the folder itself stays.
  if (sizeOf(copy) === sizeOf(worker)) return;
  mkdirSync(folder, { recursive: true });
  for (const name of readdirSync(folder)) rmSync(path.join(folder, name), { force: true });
  copyFileSync(worker, copy);
}

module.exports = { copyWebAssets };
