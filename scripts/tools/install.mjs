import { existsSync, readFileSync } from 'node:fs';
import { copyFile, rm } from 'node:fs/promises';
import path from 'node:path';

import { newDraft, replaceFolder } from './drafts.mjs';
import { Stop, root } from './project.mjs';
import { run } from './run.mjs';

const installed = path.join(root, 'node_modules');
/** npm writes it last, so half an installation has none. */
const wholeness = path.join(installed, '.package-lock.json');

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  throw new Stop(`VELQ needs Node 20.19 or newer; this is ${process.versions.node}.`);
}

/** Whoever has installed them. Optional ones are each for one system. */
function isInstalled() {
  if (!existsSync(wholeness)) return false;
  const { packages } = JSON.parse(readFileSync(path.join(root, 'package-lock.json'), 'utf8'));
  // The first is the project itself.
  const wanted = Object.entries(packages).slice(1);
  return wanted.every(([folder, { version, optional }]) => {
    const manifest = path.join(root, folder, 'package.json');
    if (!existsSync(manifest)) return optional;
    return JSON.parse(readFileSync(manifest, 'utf8')).version === version;
  });
}

/** Installs the packages of the lock file unless exactly these are there already. */
export async function ensureInstalled() {
  checkNode();
  if (isInstalled()) return;
  console.log('Installing packages (a few minutes the first time)…');
  const draft = await newDraft();
  for (const name of ['package.json', 'package-lock.json', '.npmrc']) {
    await copyFile(path.join(root, name), path.join(draft, name));
  }
  const { code, output } = await run('npm', [
    'ci',
    '--loglevel=error',
    '--prefix',
    path.relative(root, draft),
  ]);
  if (code !== 0) {
    console.error(output.trim().split('\n').slice(0, 15).join('\n'));
    throw new Stop(
      'The packages could not be installed. Check the network and start again; the reason is above.',
    );
  }
  // Another start may have been quicker, and works with its packages.
  if (!isInstalled()) await replaceFolder(installed, path.join(draft, 'node_modules'));
  await rm(draft, { recursive: true, force: true });
}
