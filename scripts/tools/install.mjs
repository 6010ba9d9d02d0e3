import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';

import { Stop, root } from './project.mjs';
import { run } from './run.mjs';

const stamp = path.join(root, 'node_modules', '.velq-installed');

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  throw new Stop(`VELQ needs Node 20.19 or newer; this is ${process.versions.node}.`);
}

/** Installs the packages of the lock file unless exactly these are there already. */
export async function ensureInstalled() {
  checkNode();
  const wanted = createHash('sha256')
    .update(await readFile(path.join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && (await readFile(stamp, 'utf8')) === wanted) return;
  console.log('Installing packages (a few minutes the first time)…');
  // What is there already stays: `ci` would delete it all first.
  const command = existsSync(path.join(root, 'node_modules')) ? 'install' : 'ci';
  const { code, output } = await run('npm', [command, '--no-audit', '--no-fund']);
  if (code !== 0) {
    console.error(output.trim().split('\n').slice(-15).join('\n'));
    throw new Stop(
      'The packages could not be installed. Check the network and start again; the reason is above.',
    );
  }
  await mkdir(path.dirname(stamp), { recursive: true });
  await writeFile(stamp, wanted);
}
