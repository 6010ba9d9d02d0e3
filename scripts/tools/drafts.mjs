import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rename, rm } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

import { root } from './project.mjs';

const drafts = path.join(root, '.build', 'drafts');

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/**
 * An empty folder for what is put in place only when whole: whoever stops us half-way can start again.
 * It is always another one, since what a killed start has begun may go on writing.
 */
export async function newDraft() {
  await mkdir(drafts, { recursive: true });
  for (const name of await readdir(drafts)) {
    if (isRunning(Number.parseInt(name))) continue;
    // What is still being written to goes next time.
    await rm(path.join(drafts, name), { recursive: true, force: true }).catch(() => {});
  }
  return mkdtemp(path.join(drafts, `${process.pid}-`));
}

/** Puts a whole folder in the place of an older one, of which no half ever stands there. */
export async function replaceFolder(folder, whole, tries = 20) {
  const old = `${whole}-old`;
  try {
    if (existsSync(folder)) await rename(folder, old);
    await rename(whole, folder);
  } catch (error) {
    // On Windows a virus scanner holds new files for a moment, and with them their folder.
    if (tries === 0) throw error;
    await sleep(500);
    return replaceFolder(folder, whole, tries - 1);
  }
  // What can't go yet goes with the drafts.
  await rm(old, { recursive: true, force: true }).catch(() => {});
}
